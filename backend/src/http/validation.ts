import { z } from 'zod';

/** One sentence for each thing that is wrong, in words for the person who typed it. */
export const worded = (error: z.ZodError) => {
  const sentences = [...new Set(error.issues.map(issue => issue.message))];
  return sentences.length === 1 ? (sentences[0] ?? '') : sentences;
};

// A schema's own messages win over these.
z.config({ customError: issue => sentence(issue) });

const sentence = (issue: z.core.$ZodRawIssue): string => {
  const field = fieldName(issue.path ?? []);
  switch (issue.code) {
    case 'invalid_type':
      return issue.input === undefined || issue.input === null
        ? `${field} is required.`
        : `${field} is not valid.`;
    case 'too_small':
      if (issue.origin === 'string') {
        return Number(issue.minimum) <= 1
          ? `${field} is required.`
          : `${field} must have at least ${issue.minimum} characters.`;
      }
      return issue.origin === 'array'
        ? `${field} must have at least ${issue.minimum} ${Number(issue.minimum) === 1 ? 'entry' : 'entries'}.`
        : `${field} must be at least ${issue.minimum}.`;
    case 'too_big':
      if (issue.origin === 'string') return `${field} can have at most ${issue.maximum} characters.`;
      return issue.origin === 'array'
        ? `${field} can have at most ${issue.maximum} entries.`
        : `${field} can be at most ${issue.maximum}.`;
    case 'invalid_value':
      return `${field} must be one of: ${issue.values.join(', ')}.`;
    case 'unrecognized_keys':
      return `${issue.keys.join(', ')} cannot be set here.`;
    default:
      return `${field} is not valid.`;
  }
};

/** "dueDate" → "Due date", "clientId" → "Client". */
const fieldName = (path: PropertyKey[]) => {
  const name = path.findLast(part => typeof part === 'string') ?? 'The request';
  const words = name
    .replace(/(?<=[a-z])(Id|Ids)$/, '')
    .replace(/(?<=[a-z\d])[A-Z]/g, letter => ` ${letter.toLowerCase()}`);
  return words.charAt(0).toUpperCase() + words.slice(1);
};
