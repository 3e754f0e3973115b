import { drizzle, type NodePgDatabase } from 'drizzle-orm/node-postgres';
import { Pool, type PoolClient, type PoolConfig, type QueryResultRow } from 'pg';
import { causeOf } from './causeOf.ts';
import { isUuid } from './isUuid.ts';

/** Drizzle's queries, within an open transaction. There is none inside another. */
export type Tx = Omit<NodePgDatabase, 'transaction'>;

let memberPool: Pool | undefined;
let systemPool: Pool | undefined;
const openTransactions = new WeakMap<Tx, { client: PoolClient; afterCommit: (() => void)[] }>();

/** Both pools use roles that row-level security holds for, whoever owns the tables. */
export const openPools = (databaseUrl: string) => {
  memberPool = poolAs('morvela_member', databaseUrl, 16);
  systemPool = poolAs('morvela_system', databaseUrl, 6);
};

export const closePools = async () => {
  await Promise.all([memberPool?.end(), systemPool?.end()]);
  memberPool = undefined;
  systemPool = undefined;
};

/**
 * Runs a rule inside a firm, as one transaction that sees the rows of that firm and no others. Use only its
 * `tx` in there: anything else is outside the firm and is not undone with the rest.
 */
export const inFirm = <Result>(firm: { firmId: string }, rule: (tx: Tx) => Promise<Result>) => {
  if (!isUuid(firm.firmId)) throw new Error('A firm id must be a UUID');
  return transact(memberPool, `begin; set local morvela.firm_id = '${firm.firmId}'`, rule);
};

/**
 * For what spans firms: signing in, identity, jobs that serve everybody. It sees every firm's rows, so it has no
 * place behind a route of a feature.
 */
export const acrossFirms = <Result>(rule: (tx: Tx) => Promise<Result>) => transact(systemPool, 'begin', rule);

/** A single prepared query across firms, without the cost of a transaction. */
export const querySystem = <Row extends QueryResultRow>(name: string, text: string, values: unknown[]) =>
  connected(systemPool).query<Row>({ name, text, values });

/** Runs once the transaction's changes are safe, and never if they are undone: for frames. */
export const afterCommit = (tx: Tx, action: () => void) => {
  openTransactionOf(tx).afterCommit.push(action);
};

/** A query that belongs to the transaction, but may touch what members may not. */
export const querySystemWithin = async <Row extends QueryResultRow>(
  tx: Tx,
  text: string,
  values?: unknown[],
) => {
  const { client } = openTransactionOf(tx);
  // Sent in one go: no other query of the rule comes in between. If this one fails, the role is undone with the rest.
  const [, result] = await Promise.all([
    client.query('set local role morvela_system'),
    client.query<Row>(text, values),
    client.query('reset role'),
  ]);
  return result;
};

/**
 * Until the database has counted the first thousands of rows of a table, which it does by itself within minutes, it may
 * look each of them up in an index that holds the whole firm.
 */
export const countRowsAnew = (table: 'clients') =>
  connected(systemPool).query(`set role none; analyze ${table}; reset role`);

const transact = async <Result>(
  pool: Pool | undefined,
  opening: string,
  rule: (tx: Tx) => Promise<Result>,
): Promise<Result> => {
  const client = await connected(pool).connect();
  let failure: unknown;
  const actions: (() => void)[] = [];
  let result: Result;
  try {
    // Not waited for: the rule's first query travels with it.
    const opened = client.query(opening);
    opened.catch(() => undefined);
    const tx = drizzle({ client });
    openTransactions.set(tx, { client, afterCommit: actions });
    result = await rule(tx);
    await opened;
    await client.query('commit');
  } catch (error) {
    // A connection that cannot even undo is of no use to the next request.
    await client.query('rollback').catch((lost: unknown) => (failure = lost));
    throw error;
  } finally {
    client.release(failure instanceof Error ? failure : undefined);
  }
  for (const action of actions) runAfterCommit(action);
  return result;
};

// The change is made: what fails now must not look as if it had not been.
const runAfterCommit = (action: () => void) => {
  try {
    action();
  } catch (error) {
    console.error('An action after a saved change failed:', causeOf(error));
  }
};

const openTransactionOf = (tx: Tx) => {
  const open = openTransactions.get(tx);
  if (!open) throw new Error('This needs an open transaction');
  return open;
};

const connected = (pool: Pool | undefined) => {
  if (!pool) throw new Error('The database is not open');
  return pool;
};

const poolAs = (role: string, connectionString: string, max: number) =>
  openPool({
    connectionString,
    max,
    pipeline: true,
    // Starting helper processes takes longer than what a request asks for.
    options: `-c role=${role} -c max_parallel_workers_per_gather=0`,
    // Where many wait for a connection, the database is busy and not away.
    connectionTimeoutMillis: 30_000,
    statement_timeout: 30_000,
    idle_in_transaction_session_timeout: 60_000,
  });

export const openPool = (options: PoolConfig) => {
  const pool = new Pool({ connectionTimeoutMillis: 10_000, ...options });
  // A connection that breaks fails its query, and is replaced at the next request. Its own error says nothing more,
  // but unheard it would end the process.
  pool.on('error', () => undefined);
  pool.on('connect', client => client.on('error', () => undefined));
  return pool;
};
