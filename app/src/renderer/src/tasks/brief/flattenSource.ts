/*
 * Turns the record a task was made from into labelled lines for the brief. The kind of the source
 * decides which lines are written and in what order.
 */
import type { TaskSourceField, TaskSourcePayload } from '@morvela/contract/tasks';
import type { BriefSource } from './taskBriefInput.ts';
import { toPlainText } from './toPlainText.ts';
import { truncate } from './briefText.ts';

/**
 * Counted on the plain text, after any HTML is gone, so markup doesn't use up the space.
 */
const MAX_SOURCE_BODY = 2000;

export const flattenSource = (source: TaskSourcePayload): BriefSource => {
  switch (source.kind) {
    // Has no lines, which is what makes the brief print the reason in their place.
    case 'UNAVAILABLE':
      return { kind: 'UNKNOWN', lines: [], unavailableReason: source.reason };
    case 'CALENDAR':
      return { kind: source.kind, lines: source.fields.map(fieldLine) };
    case 'NOTICE':
      return {
        kind: source.kind,
        lines: [
          ...lineOf('Portal', source.portalType),
          ...lineOf('Notice reference', source.noticeRef),
          ...source.fields.map(fieldLine),
          ...lineOf('Notice document', source.documentUrl),
        ],
      };
    // Both kinds of message share one shape; the recipient is optional and its line is left out
    // when empty.
    case 'EMAIL':
    case 'WHATSAPP':
      return {
        kind: source.kind,
        lines: [
          `Subject: ${source.subject}`,
          `From: ${source.from}`,
          ...lineOf('To', source.to),
          `Date: ${source.date}`,
          'Body:',
          truncate(toPlainText(source.body, source.isHtml), MAX_SOURCE_BODY),
        ],
      };
    default:
      // A newer server may know more kinds.
      return { kind: 'UNKNOWN', lines: [] };
  }
};

const fieldLine = ({ label, value }: TaskSourceField) => `${label}: ${value}`;
/**
 * Gives an array of one line or none, so that spreading it adds nothing for a missing or empty
 * value.
 */
const lineOf = (label: string, value?: string) => (value ? [`${label}: ${value}`] : []);
