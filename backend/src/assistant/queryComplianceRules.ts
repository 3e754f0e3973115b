import { TASK_CATEGORIES } from '@morvela/contract/tasks';
import { z } from 'zod';
import { todayInIndia } from '../firms/today.ts';
import { findComplianceRules } from './complianceRules.ts';
import { makeTool } from './tools.ts';

export const queryComplianceRules = makeTool({
  name: 'query_compliance_rules',
  description:
    'Indian compliance law: what a filing is, when it is due, the provision, and what lateness costs. Cite short_ref and source_url. No rules in the answer means that nothing is confirmed.',
  input: z.object({
    query: z.string().min(1).describe('The form or filing, such as "GSTR-3B" or "TDS return"'),
    tax_type: z.enum(TASK_CATEGORIES).optional(),
    days_late: z.int().min(0).optional().describe('Works out the late fee for this delay'),
  }),
  step: ({ days_late }) =>
    days_late ? 'Working out what the delay costs…' : 'Looking up the rule and its due date…',
  run: (_member, { query, tax_type, days_late }) => ({
    rules: findComplianceRules(query, todayInIndia(), { taxType: tax_type, daysLate: days_late }),
  }),
});
