import '../database/fasterImports.ts';

// The real program with one more route, which writes a row: for tests that kill it while it does.
const { features } = await import('../features.ts');
const { querySystem } = await import('../database/database.ts');

features.push(app => {
  app.post('/notes/:name', { config: { right: 'public' } }, async ({ params }) => {
    const { name } = params as { name: string };
    await querySystem('add-note', 'insert into demo_parts (name) values ($1)', [name]);
    return { data: name };
  });
  app.get('/notes', { config: { right: 'public' } }, async () => {
    const { rows } = await querySystem<{ name: string }>('list-notes', 'select name from demo_parts', []);
    return { data: rows.map(row => row.name) };
  });
});

await import('../main.ts');
