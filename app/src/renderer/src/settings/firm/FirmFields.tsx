import { Input, Select } from '@morvela/ui';
import type { ReactNode } from 'react';
import { FormField } from '../../forms/FormField.tsx';
import { FormLegend } from '../../forms/FormLegend.tsx';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import type { FirmField } from './firmForm.ts';
import type { FirmForm } from './useFirmForm.ts';

/** Fields under a heading, in as many columns as there is room for. */
export const FieldGroup = ({ name, children }: { name: string; children: ReactNode }) => (
  <fieldset className="m-0 min-w-0 border-0 p-0">
    <FormLegend>{name}</FormLegend>
    <div className="grid grid-cols-1 gap-x-4 gap-y-3 @md:grid-cols-2 @3xl:grid-cols-4">{children}</div>
  </fieldset>
);

/** Whoever may only read here must be able to. */
const READABLE = 'disabled:text-neutral-600 [&_.ant-select-content]:text-neutral-600';

type RowProps = { label: string; isWide?: boolean };

const widthOf = (isWide = false) => (isWide ? '@md:col-span-2' : '');

/** What nobody changes here. */
export const FixedField = ({ label, isWide, value }: RowProps & { value: string }) => (
  <FormField label={label} className={widthOf(isWide)}>
    <Input disabled className={READABLE} value={value} title={value} />
  </FormField>
);

type FieldProps = RowProps & { form: FirmForm; field: FirmField; disabled: boolean };

type TextFieldProps = FieldProps & {
  required?: boolean;
  maxLength?: number;
  /** What becomes of the text while it is typed. */
  clean?: (text: string) => string;
};

export const TextField = ({ form, field, label, isWide, required, clean, ...input }: TextFieldProps) => {
  const error = form.errorOf(field);
  return (
    <FormField label={label} error={error} required={required} className={widthOf(isWide)}>
      <Input
        {...input}
        className={READABLE}
        status={error && 'error'}
        value={form.values[field]}
        onChange={({ target }) => form.setFirmField(field, clean ? clean(target.value) : target.value)}
        onBlur={() => form.handleFirmBlur(field)}
      />
    </FormField>
  );
};

type ChoiceFieldProps = FieldProps & { options: { value: string; label: string }[] };

export const ChoiceField = ({ form, field, label, isWide, ...select }: ChoiceFieldProps) => {
  const error = form.errorOf(field);
  return (
    <FormField label={label} error={error} className={widthOf(isWide)}>
      <Select
        {...select}
        className={select.disabled ? READABLE : ''}
        classNames={FORM_SELECT_POPUP}
        showSearch={{ optionFilterProp: 'label' }}
        status={error && 'error'}
        value={form.values[field] || undefined}
        onChange={value => form.setFirmField(field, value)}
        onBlur={() => form.handleFirmBlur(field)}
      />
    </FormField>
  );
};
