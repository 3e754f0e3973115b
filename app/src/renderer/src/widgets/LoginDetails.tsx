import { Button } from '@morvela/ui';
import { Check, Copy } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { copyToClipboard } from '../browser/copyToClipboard.ts';

const COPIED_MS = 2000;

type Props = { rows: readonly (readonly [label: string, value: string | undefined])[] };

/** How somebody signs in, to be read out or passed on. Nobody can see it again. */
export const LoginDetails = ({ rows }: Props) => (
  <dl className="m-0 grid gap-3 rounded-lg border bg-neutral-50 p-4">
    {rows.map(([label, value]) => (
      <div key={label}>
        <dt className="text-xs text-neutral-500">{label}</dt>
        <dd className="m-0 font-mono text-sm break-all text-neutral-900 select-text">{value || '—'}</dd>
      </div>
    ))}
  </dl>
);

type CopyProps = { email: string; password: string; label: string; copiedLabel: string };

export const CopyLoginButton = ({ email, password, label, copiedLabel }: CopyProps) => {
  const [isCopied, setIsCopied] = useState(false);
  const button = useRef<HTMLElement>(null);
  // The button that had the focus went with the form.
  useEffect(() => button.current?.focus(), []);
  useEffect(() => {
    if (!isCopied) return undefined;
    const end = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(end);
  }, [isCopied]);
  const copy = async () => setIsCopied(await copyToClipboard(`Email: ${email}\nPassword: ${password}`));
  return (
    <Button
      ref={button}
      icon={isCopied ? <Check size={14} /> : <Copy size={14} />}
      onClick={() => void copy()}
    >
      {isCopied ? copiedLabel : label}
    </Button>
  );
};
