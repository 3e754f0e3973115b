import '../database/fasterImports.ts';

// The real program with one more route, which writes two rows: for tests that kill it while it does.
const { sql } = await import('drizzle-orm');
const { features } = await import('../features.ts');
const { acrossFirms } = await import('../database/database.ts');

features.push(app => {
  app.post('/notes/:name', { config: { right: 'public' } }, async ({ params }) => {
    const { name } = params as { name: string };
    await acrossFirms(async tx => {
      await tx.execute(sql`insert into demo_parts (name) values (${name})`);
      await tx.execute(sql`insert into demo_parts (name) values (${`${name} too`})`);
    });
    return { data: name };
  });
  app.get('/notes', { config: { right: 'public' } }, async () => {
    const { rows } = await acrossFirms(tx => tx.execute<{ name: string }>(sql`select name from demo_parts`));
    return { data: rows.map(row => row.name) };
  });
});

await import('../main.ts');
