import { Fragment, type ReactNode } from 'react';
import type { TaskAttachment } from '../taskRecords.ts';
import { LinkButton } from './LinkButton.tsx';

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

/** A text in which every name of an attached file opens that file. */
export const linkAttachments = (
  value: string,
  attachments: readonly Pick<TaskAttachment, 'name' | 'url'>[],
  onOpen: (url: string) => void,
): ReactNode => {
  if (attachments.length === 0) return value;
  const anyName = new RegExp(`(${attachments.map(({ name }) => escaped(name)).join('|')})`);
  // The brackets keep the names among the parts.
  return value.split(anyName).map((part, index) => {
    const url = attachments.find(({ name }) => name === part)?.url;
    const key = `${index}`;
    if (!url) return <Fragment key={key}>{part}</Fragment>;
    return (
      <LinkButton key={key} onClick={() => onOpen(url)}>
        {part}
      </LinkButton>
    );
  });
};
