import type {
  InboxMessageBody,
  InboxMessageItem,
  InboxMessagesPage,
  WhatsAppThreadMessage,
} from '@morvela/contract/inbox';
import type { AiIntent, MessageSourceKind } from '@morvela/ui';
import { decodeHtmlEntities, decodeHtmlEntitiesOptional } from './decodeHtmlEntities.ts';

/** A line of the inbox as the screens show it. */
export type InboxMessage = Omit<InboxMessageItem, 'sourceLabel' | 'aiTagLabel' | 'aiTagIntent'> & {
  source: { kind: MessageSourceKind; label: string };
  aiTag?: { label: string; intent: AiIntent };
};

export type InboxPage = Omit<InboxMessagesPage, 'messages'> & { messages: InboxMessage[] };

/** What was written with one WhatsApp contact, as far as it was asked for. */
export type WhatsAppThread = Pick<
  InboxMessageBody,
  'subject' | 'from' | 'date' | 'body' | 'nextPageToken'
> & {
  /** Newest first. */
  messages: WhatsAppThreadMessage[];
  /** With those that were not asked for. */
  messageCount: number;
};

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

export const mapWhatsAppThread = ({
  threadMessages = [],
  threadMessageCount = threadMessages.length,
  ...opened
}: InboxMessageBody): WhatsAppThread => ({
  ...opened,
  messages: threadMessages.toReversed(),
  messageCount: threadMessageCount,
});
