import type { InboxMessageItem, TriageDecision } from '@morvela/contract/inbox';
import type { TaskCategory } from '@morvela/contract/tasks';

/** The first topic that fits counts: a notice about GST is a notice. */
const TOPICS: {
  category: TaskCategory;
  label: string;
  intent: InboxMessageItem['aiTagIntent'];
  names: RegExp;
}[] = [
  {
    category: 'NOTICE',
    label: 'Notice',
    intent: 'critical',
    names:
      /\bnotices?\b|\bsummons\b|\bdemand (order|of tax)|\bscrutiny\b|\bintimation\b|\bASMT\b|\bDRC-?0|\b143\(|\b148\b|नोटिस|நோட்டீஸ்/i,
  },
  {
    category: 'TDS',
    label: 'TDS',
    intent: 'medium',
    names: /\bTDS\b|\btax deducted\b|\bform 16A?\b|\b2[467]E?Q\b/i,
  },
  {
    category: 'GST',
    label: 'GST',
    intent: 'medium',
    names:
      /\bGST|\binput (tax )?credit\b|\be-?way bill|\be-?invoic|\b(purchase|sales) register\b|\bLUT\b|\bIGST\b|जीएसटी/i,
  },
  {
    category: 'INCOME_TAX',
    label: 'Income tax',
    intent: 'medium',
    names:
      /\bincome.tax\b|\badvance tax\b|\bITR\b|\brefund\b|\btax (return|audit)\b|\bmy return\b|आयकर|வருமான வரி/i,
  },
  {
    category: 'MCA',
    label: 'Company law',
    intent: 'medium',
    names:
      /\bMCA\b|\bcompany law\b|\bROC\b|\bregistrar\b|\bdirectors?\b|\bboard (meeting|resolution)|\bminutes of\b|\bAOC-?4|\bMGT-?7|\bDIR-?3/i,
  },
  {
    category: 'LABOUR',
    label: 'Labour',
    intent: 'medium',
    names: /\bE?PF\b|\bESIC?\b|\bprovident fund\b|\blabour (office|department|inspector|law)|\bgratuity\b/i,
  },
  {
    category: 'OTHER',
    label: 'Accounts',
    intent: 'low',
    names:
      /\bbalance sheet\b|\baudit\b|\bprovisional\b|\bcertificate\b|\bbooks of account|\binvoices?\b|\bdue date\b/i,
  },
];

export const topicOf = (text: string) => TOPICS.find(({ names }) => names.test(text));

const ADVERTISING =
  /\bunsubscribe\b|\bnewsletter\b|\b\d{1,2} ?% (less|off)\b|\bprice list\b|\bwebinar\b|\bspecial offer\b/i;
const AUTOMATIC_SENDER = /^(no-?reply|news|newsletter|notifications?|mailer-daemon|marketing|offers?)\b/i;
const TRIVIAL =
  /^\W*(ok(ay)?|thanks?( you)?|thank you so much|good (morning|evening)|noted|received|sure|yes|no)\W*$/i;

type Seen = { text: string; senderAddress: string | null };

const filteredOut = (reason: string): TriageDecision => ({ decision: 'SKIPPED_TIER1', reason });

/** Why a message needs no task, by the firm's own rules; null where it may well need one. */
export const decideByRules = ({ text, senderAddress }: Seen): TriageDecision | null => {
  if (ADVERTISING.test(text)) return filteredOut('It reads like advertising or a newsletter.');
  if (TRIVIAL.test(text)) return filteredOut('It asks for nothing.');
  if (topicOf(text)) return null;
  if (AUTOMATIC_SENDER.test(senderAddress ?? ''))
    return filteredOut('A program sent it, and it names no filing.');
  return { decision: 'SKIPPED_LOW_CONF', reason: 'It names no tax, filing or notice.' };
};
