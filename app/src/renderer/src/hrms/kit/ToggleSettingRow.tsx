import { cn, Switch } from '@morvela/ui';
import { useId } from 'react';

type Props = {
  title: string;
  description?: string;
  checked: boolean;
  onChange: (isOn: boolean) => void;
  /** Stands alone in a frame of its own, not in a list of rows. */
  highlighted?: boolean;
  disabled?: boolean;
};

export const ToggleSettingRow = ({
  title,
  description,
  checked,
  onChange,
  highlighted = false,
  disabled,
}: Props) => {
  const id = useId();
  return (
    <div
      className={cn(
        'flex items-center justify-between gap-6',
        highlighted ? 'rounded-lg border bg-surface-page p-4' : 'border-b py-3 last:border-b-0',
      )}
    >
      <div className="min-w-0">
        <label htmlFor={id} className="cursor-pointer text-base font-semibold text-neutral-900">
          {title}
        </label>
        {description && (
          <p id={`${id}-hint`} className="m-0 mt-0.5 text-[13px] text-neutral-500">
            {description}
          </p>
        )}
      </div>
      <Switch
        id={id}
        checked={checked}
        onChange={onChange}
        disabled={disabled}
        aria-describedby={description && `${id}-hint`}
      />
    </div>
  );
};
