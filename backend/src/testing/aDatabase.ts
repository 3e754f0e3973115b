import { randomUUID } from 'node:crypto';
import { Client } from 'pg';

/** A new, empty one on the run's server, for what would disturb the other tests. */
export const aDatabase = async () => {
  const server = process.env.MORVELA_TEST_DATABASE ?? '';
  const name = `test_${randomUUID().slice(0, 8)}`;
  const url = server.replace(/\/[^/]*$/, `/${name}`);
  const query = async (text: string, connectionString = url) => {
    const client = new Client({ connectionString });
    await client.connect();
    await client.query(text).finally(() => client.end());
  };
  await query(`create database ${name}`, server);
  return { url, query };
};
