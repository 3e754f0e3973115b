import type { NotificationPreferences, NotificationPreferencesBody } from '@morvela/contract/notifications';
import { Button, Switch } from '@morvela/ui';
import { BellOff, Moon, Sun } from 'lucide-react';
import { useMemo } from 'react';
import { i18n } from '../../locales/catalogue.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { formatPauseEnd, halfHourOptions, PAUSE_CHOICES, pauseEnd } from './doNotDisturb.ts';
import { SettingLine } from '../SettingLine.tsx';
import { SettingsMenuSelect } from '../SettingsMenuSelect.tsx';

const DEFAULT_QUIET_START_MIN = 22 * 60;
const DEFAULT_QUIET_END_MIN = 7 * 60;

type Props = {
  prefs: NotificationPreferences;
  now: Date;
  onChange: (change: NotificationPreferencesBody) => void;
};

/** When nothing may ring or pop up. */
export const DoNotDisturbSettings = (props: Props) => (
  <>
    <PauseLine {...props} />
    <QuietHoursLine {...props} />
  </>
);

const PauseLine = ({ prefs: { pausedUntil }, now, onChange }: Props) => {
  const { t } = settingsTexts;
  const until = pausedUntil ? new Date(pausedUntil) : now;
  const isPaused = until > now;
  return (
    <SettingLine
      label={t('notificationPrefs.pause')}
      hint={
        isPaused
          ? t('notificationPrefs.pausedUntil', { time: formatPauseEnd(until, now, i18n.language) })
          : t('notificationPrefs.pauseHint')
      }
    >
      {isPaused ? (
        <Button size="small" onClick={() => onChange({ pausedUntil: null })}>
          {t('notificationPrefs.resume')}
        </Button>
      ) : (
        <SettingsMenuSelect
          icon={<BellOff size={14} />}
          ariaLabel={t('notificationPrefs.pause')}
          placeholder={t('notificationPrefs.pauseFor')}
          options={PAUSE_CHOICES.map(value => ({
            value,
            label: t(`notificationPrefs.pauseChoices.${value}`),
          }))}
          onChange={choice => onChange({ pausedUntil: pauseEnd(choice, new Date()).toISOString() })}
        />
      )}
    </SettingLine>
  );
};

const QuietHoursLine = ({ prefs, onChange }: Props) => {
  const { t } = settingsTexts;
  const options = useMemo(() => halfHourOptions(i18n.language), []);
  const { quietStartMin, quietEndMin, timezone } = prefs;
  const isOn = quietStartMin !== null && quietEndMin !== null;
  const keepQuiet = (start: number, end: number) =>
    onChange({
      quietStartMin: start,
      quietEndMin: end,
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    });
  return (
    <SettingLine
      label={t('notificationPrefs.quietHours')}
      hint={
        isOn
          ? t('notificationPrefs.quietHoursZone', { zone: timezone })
          : t('notificationPrefs.quietHoursHint')
      }
    >
      {isOn && (
        <>
          <SettingsMenuSelect
            icon={<Moon size={14} />}
            ariaLabel={t('notificationPrefs.quietFrom')}
            value={String(quietStartMin)}
            options={options}
            onChange={start => keepQuiet(Number(start), quietEndMin)}
          />
          <span className="text-[13px] text-neutral-500">{t('notificationPrefs.to')}</span>
          <SettingsMenuSelect
            icon={<Sun size={14} />}
            ariaLabel={t('notificationPrefs.quietTo')}
            value={String(quietEndMin)}
            options={options}
            onChange={end => keepQuiet(quietStartMin, Number(end))}
          />
        </>
      )}
      <Switch
        aria-label={t('notificationPrefs.quietHours')}
        checked={isOn}
        onChange={isWanted => {
          if (isWanted) keepQuiet(DEFAULT_QUIET_START_MIN, DEFAULT_QUIET_END_MIN);
          else onChange({ quietStartMin: null, quietEndMin: null });
        }}
      />
    </SettingLine>
  );
};
