import type { Client } from '@morvela/contract/clients';
import { findClient, unknownName } from './names.ts';
import { readLogins, readNotices, type Said } from './said.ts';
import { tasksOfClient } from './taskAnswers.ts';
import { bullets, count, dotted, inWords, paragraphs, plain, withReplies } from './wording.ts';

const PORTALS = { GST: 'GST portal', INCOME_TAX: 'Income Tax portal' };

/** For what only a client has: notices, logins and ways to reach it. */
export const answerAboutClientDetails = (said: Said) => {
  const { question } = said;
  const isAboutNotices = /\bnotices?\b/i.test(question);
  const isAboutLogins = /\b(log-?ins?|credentials?|passwords?|user ?names?)\b/i.test(question);
  const isAboutContact = /\b(contact|phone|mobile|e-?mail|address|PAN|GSTIN|call)\b/i.test(question);
  if (!isAboutNotices && !isAboutLogins && !isAboutContact) return undefined;
  const client = findClient(said);
  if (!client) {
    const name = unknownName(said);
    return name && !isAboutNotices ? `I find no client “${name}” that you can see.` : undefined;
  }
  if (isAboutNotices) return withReplies(noticesOf(said, client, 5), [client.name ?? '']);
  return isAboutLogins ? loginsOf(said, client) : withReplies(contactOf(client), [client.name ?? '']);
};

export const answerAboutClient = (said: Said) => {
  const client = findClient(said);
  if (!client) return undefined;
  return withReplies(
    paragraphs(contactOf(client), tasksOfClient(said, client), noticesOf(said, client, 2)),
    ['Its deadlines', `Deadlines of ${client.name}`],
    ['Its notices', `Notices of ${client.name}`],
  );
};

const contactOf = (client: Client) =>
  paragraphs(
    dotted(`**${plain(client.name)}**`, client.clientNumber, client.city, !client.isActive && 'disabled'),
    bullets([
      client.contactPerson && `Contact: ${plain(client.contactPerson)}`,
      client.phone && `Phone: ${client.phone}`,
      client.email && `E-mail: ${client.email}`,
      client.pan && `PAN: ${client.pan}`,
      client.assignedTo && `Looked after by ${client.assignedTo.name}`,
    ]),
  );

const noticesOf = (said: Said, { id, name }: Client, most: number) => {
  const { data, meta } = readNotices(said, id);
  if (data.length === 0) return `No notices on file for ${plain(name)}.`;
  const lines = data
    .slice(0, most)
    .map(notice =>
      dotted(
        `**${plain(notice.noticeType ?? notice.subject ?? notice.noticeRef)}**`,
        PORTALS[notice.portalType],
        notice.issuedOn && `received ${inWords(notice.issuedOn)}`,
        notice.responseDueOn && `reply due ${inWords(notice.responseDueOn)}`,
        notice.portalStatus && plain(notice.portalStatus),
      ),
    );
  return paragraphs(
    `**Latest notices** of ${plain(name)}${meta.total > lines.length ? `, ${lines.length} of ${meta.total}` : ''}`,
    bullets(lines),
  );
};

const loginsOf = (said: Said, { id, name }: Client) => {
  const logins = readLogins(said, id);
  if (logins.length === 0)
    return `No portal login is saved for ${plain(name)}. The client has to give it to you.`;
  return paragraphs(
    `${count(logins.length, 'portal login')} of ${plain(name)}:`,
    bullets(
      logins.map(({ portalType, username, isActive }) =>
        dotted(`${PORTALS[portalType]}: **${plain(username)}**`, !isActive && 'inactive'),
      ),
    ),
    'I never see passwords. They stand in the client’s profile, for those who may read them.',
  );
};
