import { Select, type SelectProps } from '@morvela/ui';
import { FORM_SELECT_POPUP } from './formSelectPopup.ts';

export type Choice = { value: string; label: string; disabled?: boolean; title?: string };

export type ChoiceSelectProps = Omit<SelectProps<string, Choice>, 'value' | 'options' | 'placeholder'> & {
  /** Empty when nothing is chosen. */
  value: string;
  /** Stands for no choice, and takes a choice back. */
  emptyLabel: string;
  options: readonly Choice[];
  /** For options that could not be had: who opens the list asks for them again. */
  askAgain?: () => void;
};

/** A select of a form whose first entry is "nothing". */
export const ChoiceSelect = ({
  value,
  emptyLabel,
  options,
  askAgain,
  onOpenChange,
  ...rest
}: ChoiceSelectProps) => (
  <Select<string, Choice>
    classNames={FORM_SELECT_POPUP}
    showSearch={{ optionFilterProp: 'label' }}
    {...rest}
    value={value || undefined}
    placeholder={emptyLabel}
    options={[{ value: '', label: emptyLabel }, ...options]}
    onOpenChange={isOpen => {
      if (isOpen) askAgain?.();
      onOpenChange?.(isOpen);
    }}
  />
);
