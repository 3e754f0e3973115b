import { Button, Select } from '@morvela/ui';
import { useId, useState } from 'react';
import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import { ToggleRow, type ToggleSetting } from '../../widgets/ToggleRow.tsx';

const PRIORITIES = ['critical', 'high', 'medium', 'low'] as const;
type Priority = (typeof PRIORITIES)[number];

const mockSettings: { taskDefaults: { defaultPriority: Priority; toggles: ToggleSetting[] } } = {
  taskDefaults: {
    defaultPriority: 'medium',
    toggles: [
      {
        key: 'autoAssign',
        label: 'Assign to the client’s handler',
        description: 'New tasks go to the person who looks after the client.',
        enabled: true,
      },
      {
        key: 'dueReminder',
        label: 'Remind before the due date',
        description: 'The assignee is reminded a day before a task is due.',
        enabled: true,
      },
      {
        key: 'requireReview',
        label: 'Ask for a review',
        description: 'Tasks are reviewed before they are closed.',
        enabled: false,
      },
    ],
  },
};

/** What is chosen here lives on the screen alone: nothing keeps or reads it yet. */
export const TaskDefaultsPanel = () => {
  const { t } = settingsTexts;
  const priorityId = useId();
  const [priority, setPriority] = useState(mockSettings.taskDefaults.defaultPriority);
  const [toggles, setToggles] = useState(mockSettings.taskDefaults.toggles);
  const toggleListSetting = (key: string, enabled: boolean) =>
    setToggles(rows => rows.map(row => (row.key === key ? { ...row, enabled } : row)));
  return (
    <>
      <SectionTitle title={t('tasks.sectionTitle')} description={t('tasks.sectionDescription')} />
      <SettingsSection
        title={t('tasks.defaultSettings')}
        action={<Button variant="primary">{t('common.save')}</Button>}
      >
        <div className="flex items-center justify-between gap-4 border-b pb-4">
          <label htmlFor={priorityId} className="font-medium text-neutral-900">
            {t('tasks.defaultPriority')}
          </label>
          <Select
            id={priorityId}
            className="w-40"
            value={priority}
            onChange={setPriority}
            options={PRIORITIES.map(value => ({ value, label: t(`tasks.priority.${value}`) }))}
          />
        </div>
        <div className="pt-4">
          {toggles.map(setting => (
            <ToggleRow
              key={setting.key}
              setting={setting}
              onChange={enabled => toggleListSetting(setting.key, enabled)}
            />
          ))}
        </div>
      </SettingsSection>
    </>
  );
};
