import type { InboxMessageItem, InboxMessagesPage } from '@morvela/contract/inbox';
import type { AiIntent, MessageSourceKind } from '@morvela/ui';
import { decodeHtmlEntities, decodeHtmlEntitiesOptional } from './decodeHtmlEntities.ts';

/** A line of the inbox as the screens show it. */
export type InboxMessage = Omit<InboxMessageItem, 'sourceLabel' | 'aiTagLabel' | 'aiTagIntent'> & {
  source: { kind: MessageSourceKind; label: string };
  aiTag?: { label: string; intent: AiIntent };
};

export type InboxPage = Omit<InboxMessagesPage, 'messages'> & { messages: InboxMessage[] };

const AI_TAG_INTENT_MAP: Partial<Record<string, AiIntent>> = {
  critical: 'critical',
  high: 'high',
  medium: 'medium',
  low: 'success',
  primary: 'primary',
  neutral: 'neutral',
};

export const mapInboxMessage = ({
  sourceLabel,
  aiTagLabel,
  aiTagIntent = 'neutral',
  ...item
}: InboxMessageItem): InboxMessage => ({
  ...item,
  sender: decodeHtmlEntities(item.sender),
  subject: decodeHtmlEntitiesOptional(item.subject),
  preview: decodeHtmlEntities(item.preview),
  source: { kind: item.channel, label: sourceLabel },
  ...(aiTagLabel && { aiTag: { label: aiTagLabel, intent: AI_TAG_INTENT_MAP[aiTagIntent] ?? 'neutral' } }),
});
