import { randomUUID } from 'node:crypto';
import { Client, type QueryResultRow } from 'pg';

/** A new one on the run's server, empty or as another one is: nobody else's work comes in between there. */
export const aDatabase = async (template = 'template1') => {
  const server = process.env.MORVELA_TEST_DATABASE ?? '';
  const name = `test_${randomUUID().slice(0, 8)}`;
  const url = server.replace(/\/[^/]*$/, `/${name}`);
  const query = async <Row extends QueryResultRow>(text: string, connectionString = url) => {
    const client = new Client({ connectionString });
    await client.connect();
    return client.query<Row>(text).finally(() => client.end());
  };
  await query(`create database ${name} template ${template}`, server);
  return { name, url, query };
};
