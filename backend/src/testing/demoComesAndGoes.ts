import { sql } from 'drizzle-orm';
import { acrossFirms } from '../database/database.ts';
import { addDemoData } from '../demo/demoData.ts';
import { removeDemoData } from '../demo/removeDemoData.ts';
import { openFileStore } from '../files/fileStore.ts';
import { runCommand } from '../onboarding/command.ts';
import { openInstallSecret } from '../secrets/installSecret.ts';

/** How many rows each table has, but for the memory of which demo data came and of files to delete. */
const countRows = () =>
  acrossFirms(async tx => {
    const { rows } = await tx.execute<{ name: string; count: number }>(sql`
      select tablename as name, (xpath('//c/text()', query_to_xml(
        format('select count(*) as c from %I', tablename), true, true, '')))[1]::text::int as count
      from pg_tables where schemaname = 'public'
        and tablename not in ('applied_migrations', 'demo_parts', 'discarded_files')`);
    return Object.fromEntries(rows.map(({ name, count }) => [name, count]));
  });

await runCommand(async () => {
  await openInstallSecret();
  await openFileStore();
  const before = await countRows();
  await addDemoData();
  const between = await countRows();
  await removeDemoData();
  await addDemoData();
  return JSON.stringify({ before, between, after: await countRows() });
});
