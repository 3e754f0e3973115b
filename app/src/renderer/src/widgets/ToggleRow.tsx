import { Switch } from '@morvela/ui';
import { useId } from 'react';

export type ToggleSetting = { key: string; label: string; description?: string; enabled: boolean };

type Props = { setting: ToggleSetting; onChange: (enabled: boolean) => void };

/** One setting that is on or off. Rows that follow each other are divided by lines. */
export const ToggleRow = ({ setting: { label, description, enabled }, onChange }: Props) => {
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4 border-b py-4 first:pt-0 last:border-b-0 last:pb-0">
      <div className="min-w-0">
        <label htmlFor={id} className="font-medium text-neutral-900">
          {label}
        </label>
        {description && (
          <p id={`${id}-description`} className="m-0 text-[13px] text-neutral-500">
            {description}
          </p>
        )}
      </div>
      <Switch
        id={id}
        checked={enabled}
        onChange={onChange}
        {...(description && { 'aria-describedby': `${id}-description` })}
      />
    </div>
  );
};
