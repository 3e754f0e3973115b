import type { Presence, PresenceStatus } from '@morvela/contract/chat';
import { cn } from '@morvela/ui';
import { Headphones } from 'lucide-react';
import { inboxTexts } from '../../locales/enInbox.ts';

const LOOKS = {
  in_huddle: 'bg-primary-600 text-white',
  online: 'bg-success-400',
  away: 'border-2 border-neutral-400 bg-white',
  offline: 'bg-neutral-300',
} satisfies Partial<Record<PresenceStatus, string>>;

/** Sits at the corner of a picture. */
export const PresenceDot = ({ status = 'unknown' }: { status?: PresenceStatus }) => {
  const { t } = inboxTexts;
  if (status === 'unknown') return null;
  const label = t(`presence.${status}`);
  return (
    <span
      title={label}
      className={cn(
        'absolute -right-0.5 -bottom-0.5 grid size-3 place-items-center rounded-full ring-2 ring-white',
        LOOKS[status],
      )}
    >
      {status === 'in_huddle' && <Headphones size={8} aria-hidden />}
      <span className="sr-only">{label}</span>
    </span>
  );
};

const minutesSince = (instant: string) =>
  Math.max(1, Math.floor((Date.now() - Date.parse(instant)) / 60_000));

/** Where somebody is, or what they are while nobody knows. */
export const peerStatus = (presence: Presence | undefined, fallback: string) => {
  const { t } = inboxTexts;
  if (!presence || presence.status === 'unknown') return fallback;
  return presence.status === 'in_huddle' && presence.huddleSince
    ? t('presence.inHuddleFor', { minutes: minutesSince(presence.huddleSince) })
    : t(`presence.${presence.status}`);
};
