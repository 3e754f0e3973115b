import { GST_PLAYBOOKS } from './gstPlaybooks.ts';
import { INCOME_TAX_PLAYBOOKS } from './incomeTaxPlaybooks.ts';
import { LABOUR_PLAYBOOKS } from './labourPlaybooks.ts';
import { MCA_PLAYBOOKS } from './mcaPlaybooks.ts';
import type { TaskPlaybook } from './taskPlaybook.ts';
import { TDS_PLAYBOOKS } from './tdsPlaybooks.ts';

/** Where several fit a task, the first one counts. */
export const TASK_PLAYBOOKS: readonly TaskPlaybook[] = [
  ...GST_PLAYBOOKS,
  ...TDS_PLAYBOOKS,
  ...INCOME_TAX_PLAYBOOKS,
  ...MCA_PLAYBOOKS,
  ...LABOUR_PLAYBOOKS,
];

type CategoryCode = string | null | undefined;

/** One that knows the title is closer to the task than one for its whole category. */
export const selectPlaybook = (
  playbooks: readonly TaskPlaybook[],
  categoryCode: CategoryCode,
  title: string,
): TaskPlaybook | undefined => {
  const fitting = playbooks.filter(
    ({ match: { category, titlePattern } }) =>
      (!category || category === categoryCode) && (!titlePattern || titlePattern.test(title)),
  );
  return fitting.find(({ match }) => match.titlePattern) ?? fitting[0];
};

export const findPlaybook = (categoryCode: CategoryCode, title: string) =>
  selectPlaybook(TASK_PLAYBOOKS, categoryCode, title);
