/*
 * Writes the prompt blocks on the client behind a task: identity, portal logins, other open tasks
 * and notices. Each function takes its part of the brief's input and returns text, without any
 * lookups. An absent list means that it could not be had, an empty one that there is nothing;
 * logins and notices are worded differently for the two, so that the assistant doesn't take a
 * failed lookup for a fact.
 */
import { quoteOnOneLine } from '@morvela/contract/assistant';
import { linesOf, listOf } from './briefText.ts';
import type { BriefNotice, TaskBriefInput } from './taskBriefInput.ts';

/**
 * Falls back to the client name on the task when there is no client record, and then says outright
 * that the remaining details are unknown.
 */
export const clientBlock = ({ client, detail }: TaskBriefInput) => {
  if (!client) {
    return linesOf(
      'Client / entity:',
      quoteOnOneLine(`- Name: ${detail.client || 'Not linked to a client record'}`),
      '- No client record is linked to this task, so the registration numbers and',
      '  the contact to chase for documents are unknown. Say so rather than guessing.',
    );
  }
  // Details that are missing or blank are dropped, so no label appears without a value.
  const known = [
    ['GSTIN', client.gstin],
    ['PAN', client.pan],
    ['Entity type', client.type],
    ['State', client.state],
    ['City', client.city],
    ['Contact person', client.contactPerson],
    ['Contact email', client.email],
    ['Contact phone', client.phone],
  ].filter(([, value]) => value?.trim());
  // The name is put in after the filtering, which keeps it as the first line; the record's name
  // wins over the one on the task.
  return linesOf(
    'Client / entity:',
    ...[['Name', client.name || detail.client], ...known].map(([label, value]) =>
      quoteOnOneLine(`- ${label}: ${value?.trim()}`),
    ),
  );
};

/**
 * Tells four situations apart: not allowed to see, none saved, some saved, and not looked up.
 */
export const credentialsBlock = ({ credentials, credentialsVisible }: TaskBriefInput) => {
  const heading = 'Portal logins on file for this client (metadata only — no passwords):';
  // Has to come first: logins that the person may not see are not fetched, and would otherwise be
  // reported as "Not checked."
  if (!credentialsVisible) {
    return linesOf(
      heading,
      '- Not visible to your role. Tell the reader to ask a Partner or Associate',
      '  whether the portal login is already saved before requesting it from the client.',
    );
  }
  // True for an empty list but not for undefined, which goes on to "Not checked." below.
  if (credentials?.length === 0) {
    return linesOf(
      heading,
      '- None saved. The login will have to be obtained from the client before',
      '  anyone can work on the portal.',
    );
  }
  return listOf(
    heading,
    credentials?.map(
      ({ portalType, username, isActive }) =>
        `${portalType} — username ${username}${isActive ? '' : ' (INACTIVE)'}`,
    ),
    'Not checked.',
  );
};

export const relatedTasksBlock = ({ relatedTasks }: TaskBriefInput) =>
  listOf(
    'Other open tasks for this client (check these for ordering dependencies — a prior period often has to be filed before this one):',
    relatedTasks?.map(({ ref, title, status, due }) => `${ref} — ${title} · ${status} · ${due}`),
    'None found.',
  );

/**
 * `noticesChecked` decides which fallback is used, since a missing list alone wouldn't show
 * whether the client has no notices.
 */
export const noticesBlock = ({ notices, noticesChecked }: TaskBriefInput) =>
  listOf(
    'Notices on file for this client (a notice is usually the REASON a task exists — check whether any of these is what this task is really about):',
    notices?.map(noticeLines),
    noticesChecked === false
      ? 'Could not be checked. Say so; do not report the client as notice-free.'
      : 'None on file.',
  );

/**
 * Gives one notice as a title line followed by its known details.
 */
const noticeLines = (notice: BriefNotice) => {
  // The first non-empty of type, subject and reference. When the subject is chosen, it is left out
  // of the details below, so it isn't told twice.
  const title = notice.noticeType || notice.subject || notice.ref;
  const details = [
    ['proceeding', notice.proceeding],
    ['authority', notice.authority],
    ['period', notice.period],
    ['received', notice.issuedOn],
    ['response due', notice.responseDueOn],
    ['portal status', notice.portalStatus],
    ['subject', notice.subject === title ? undefined : notice.subject],
    ['document', notice.documentUrl],
  ].filter(([, value]) => value);
  return linesOf(
    quoteOnOneLine(`[${notice.portalType}] ${title} · ref ${notice.ref}${urgencyText(notice.daysToRespond)}`),
    ...details.map(([label, value]) => quoteOnOneLine(`${label}: ${value}`)),
  );
};

/**
 * Adds the time left to the title line: -3 gives "OVERDUE by 3 day(s)", 0 "response due TODAY". An
 * undefined count, from a missing or unreadable date, adds nothing.
 */
const urgencyText = (days: number | undefined) => {
  if (days === undefined) return '';
  if (days < 0) return ` · OVERDUE by ${-days} day(s)`;
  return days === 0 ? ' · response due TODAY' : ` · ${days} day(s) to respond`;
};
