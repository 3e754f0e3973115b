import { Switch } from '@morvela/ui';

type Props = { id?: string; label: string; checked: boolean; onChange: (isOn: boolean) => void };

/** A switch with what it does beside it. */
export const LabelledSwitch = ({ id, label, checked, onChange }: Props) => (
  // oxlint-disable-next-line jsx-a11y/label-has-associated-control -- the switch stands in it
  <label className="flex min-h-9 cursor-pointer items-center gap-2 text-[13px] text-neutral-600">
    <Switch id={id} checked={checked} onChange={onChange} />
    {label}
  </label>
);
