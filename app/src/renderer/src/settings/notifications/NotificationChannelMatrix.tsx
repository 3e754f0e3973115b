import type { NotificationPreferences, NotificationPreferencesBody } from '@morvela/contract/notifications';
import { Checkbox } from '@morvela/ui';
import { Monitor, Smartphone } from 'lucide-react';
import { settingsTexts } from '../../locales/enSettings.ts';

/** Others cannot be muted here, and stay as they are. */
const CATEGORIES = ['TASK', 'FORUM', 'LEAVE', 'ATTENDANCE', 'EMPLOYEE', 'SYSTEM'] as const;
const CHANNELS = [
  { list: 'desktopMuted', label: 'desktop', Icon: Monitor },
  { list: 'pushMuted', label: 'phone', Icon: Smartphone },
] as const;

/** A channel's list names what is switched off. */
export const withCategory = (muted: readonly string[], category: string, isOn: boolean) => [
  ...muted.filter(one => one !== category),
  ...(isOn ? [] : [category]),
];

const withAll = (muted: readonly string[], isOn: boolean) =>
  isOn
    ? muted.filter(one => !(CATEGORIES as readonly string[]).includes(one))
    : [...new Set([...muted, ...CATEGORIES])];

type Props = {
  prefs: NotificationPreferences;
  onChange: (change: NotificationPreferencesBody) => void;
};

/** What a person is told of, and where. */
export const NotificationChannelMatrix = ({ prefs, onChange }: Props) => {
  const { t } = settingsTexts;
  return (
    <table
      aria-label={t('notificationPrefs.matrixLabel')}
      className="w-full table-fixed border-collapse text-sm"
    >
      <thead>
        <tr className="border-b">
          <th className="px-5 py-3 text-start font-medium text-neutral-900">
            {t('notificationPrefs.notifyAbout')}
          </th>
          {CHANNELS.map(({ list, label, Icon }) => {
            const channel = t(`notificationPrefs.${label}`);
            const mutedCount = CATEGORIES.filter(category => prefs[list].includes(category)).length;
            return (
              <th key={list} className="w-22 py-3 text-[13px] font-medium text-neutral-600">
                <span className="mb-1.5 flex items-center justify-center gap-1">
                  <Icon size={14} aria-hidden />
                  {channel}
                </span>
                <Checkbox
                  aria-label={t('notificationPrefs.allOn', { channel })}
                  checked={mutedCount === 0}
                  indeterminate={mutedCount > 0 && mutedCount < CATEGORIES.length}
                  onChange={({ target }) => onChange({ [list]: withAll(prefs[list], target.checked) })}
                />
              </th>
            );
          })}
        </tr>
      </thead>
      <tbody>
        {CATEGORIES.map(category => {
          const name = t(`notificationPrefs.categories.${category}`);
          const hint = t(`notificationPrefs.categoryHints.${category}`);
          return (
            <tr key={category} className="border-b">
              <th className="px-5 py-2.5 text-start font-normal">
                <div className="text-neutral-900">{name}</div>
                <div title={hint} className="truncate text-xs text-neutral-500">
                  {hint}
                </div>
              </th>
              {CHANNELS.map(({ list, label }) => (
                <td key={list} className="text-center">
                  <Checkbox
                    aria-label={`${name}, ${t(`notificationPrefs.${label}`)}`}
                    checked={!prefs[list].includes(category)}
                    onChange={({ target }) =>
                      onChange({ [list]: withCategory(prefs[list], category, target.checked) })
                    }
                  />
                </td>
              ))}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
};
