import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';
import { sourceConfig, type MessageSourceKind } from '../theme/tones.ts';

const GLYPHS: Readonly<Record<MessageSourceKind, string>> = {
  whatsapp: '\u{1F4F1}',
  email: '\u2709',
  circular: '\u{1F4CB}',
  dm: '\u{1F4AC}',
  calendar: '\u{1F4C5}',
  notice: '\u{1F4C4}',
  manual: '\u270E',
  system: '\u2699',
};

/** "AI (email)" shows as "Email"; every other label as it is. */
const toShownLabel = (label: string): string => {
  const source = /^ai\s*\(([^)]+)\)$/i.exec(label)?.[1];
  return source === undefined ? label : source.charAt(0).toUpperCase() + source.slice(1);
};

export type SourceChipProps = Omit<ComponentProps<'span'>, 'children'> & {
  kind: MessageSourceKind;
  label: string;
};

export function SourceChip({ kind, label, className, ...rest }: SourceChipProps) {
  return (
    <span
      {...rest}
      className={cn(
        'inline-block rounded-full border px-2 py-px text-xs font-medium whitespace-nowrap',
        sourceConfig[kind],
        className,
      )}
    >
      <span aria-hidden>{GLYPHS[kind]}</span> {toShownLabel(label)}
    </span>
  );
}
