import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { count } from './wording.ts';

/** How the blocks of a task brief begin, in their order. */
const HEADINGS = {
  client: 'Client / entity:',
  logins: 'Portal logins on file for this client',
  otherTasks: 'Other open tasks for this client',
  notices: 'Notices on file for this client',
  description: 'Description / why this task exists:',
  source: 'Originating source record (',
  playbook: 'FIRM SOP — ',
  billing: 'Billing:',
  timeline: 'Timeline / activity:',
  comments: 'Comments / internal notes:',
  clientThread: 'Client-facing thread (',
  attachments: 'Attachments / uploads (',
  howToUpdate: 'How to update this task in the app:',
  instructions: 'You are KIRU',
} as const;

type Block = keyof typeof HEADINGS;

export type TaskBrief = ReturnType<typeof readTaskBrief>;

/** Takes a task brief apart again. What it quotes of others stays text. */
export const readTaskBrief = (brief: string) => {
  const text = brief.replaceAll(/(\d+) day\(s\)/g, (_all, days: string) => count(Number(days), 'day'));
  const blocks = split(text);
  const itemsOf = (block: Block) => listItems(blocks[block]);
  return {
    facts: fieldsOf(text.slice(TASK_GUIDE_MARKER.length, text.indexOf('\n\nClient / entity:')).split('\n')),
    client: fieldsOf(itemsOf('client')),
    logins: itemsOf('logins'),
    otherTasks: itemsOf('otherTasks'),
    notices: itemsOf('notices'),
    description: blocks.description?.replace(/^.*\n/, '') ?? '',
    playbook: blocks.playbook ? readPlaybook(blocks.playbook) : undefined,
    clientThread: itemsOf('clientThread'),
    attachments: itemsOf('attachments').map(readAttachment),
    howToUpdate: itemsOf('howToUpdate'),
  };
};

const split = (text: string) => {
  let from = 0;
  const starts = Object.entries(HEADINGS).flatMap(([block, heading]) => {
    const at = text.indexOf(`\n\n${heading}`, from);
    if (at < 0) return [];
    from = at + 1;
    return [{ block, at: at + 2 }];
  });
  return Object.fromEntries(
    starts.map(({ block, at }, index) => [block, text.slice(at, starts[index + 1]?.at).trimEnd()]),
  ) as Partial<Record<Block, string>>;
};

/** Each with its indented lines; the first line of a block is its heading. */
const listItems = (block = '') =>
  block
    .split(/\n(?=- )/)
    .slice(1)
    .map(item => item.slice(2));

const fieldsOf = (lines: string[]): Partial<Record<string, string>> =>
  Object.fromEntries(
    lines.flatMap(line => {
      const [, name, value] = /^([^:\n]+): (.*)/.exec(line) ?? [];
      return name && value ? [[name, value]] : [];
    }),
  );

const readPlaybook = (block: string) => {
  const part = (heading: string) => {
    const [, items = ''] = new RegExp(`^${heading}\\n((?:- .*\\n?)*)`, 'm').exec(block) ?? [];
    return items
      .split('\n')
      .filter(Boolean)
      .map(item => item.slice(2));
  };
  return {
    isDraft: block.includes('\n(DRAFT'),
    what: /^What it is: (.*)/m.exec(block)?.[1] ?? '',
    before: part('Before you start:'),
    documents: part('Collect these:'),
    portal: part('Where the work happens:'),
    steps: part('Steps:'),
    proof: part('Proof to capture:'),
  };
};

const readAttachment = (item: string) => {
  const [name = '', ...more] = item.split('\n');
  const [, excerpt] = /excerpt: ([\s\S]*)/.exec(more.join('\n')) ?? [];
  return { name, excerpt };
};
