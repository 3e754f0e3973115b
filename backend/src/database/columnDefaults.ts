import type { Column } from 'drizzle-orm';

type Values<Columns extends Record<string, Column>> = { [Name in keyof Columns]: Columns[Name]['_']['data'] };

/** What a new row would hold, for records that have no row before somebody saves them. */
export const columnDefaults = <Columns extends Record<string, Column>>(columns: Columns) =>
  Object.fromEntries(
    Object.entries(columns).map(([name, column]) => [name, column.default]),
  ) as Values<Columns>;
