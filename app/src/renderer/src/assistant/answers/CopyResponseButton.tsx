import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { copyToClipboard } from '../../browser/copyToClipboard.ts';
import { PanelButton } from '../PanelButton.tsx';

const COPIED_MS = 1500;

export const CopyResponseButton = ({ content }: { content: string }) => {
  /** Of the last copy; 0 once it is no news any more. */
  const [copiedAt, setCopiedAt] = useState(0);
  useEffect(() => {
    if (!copiedAt) return undefined;
    const timer = setTimeout(() => setCopiedAt(0), COPIED_MS);
    return () => clearTimeout(timer);
  }, [copiedAt]);

  const copy = async () => {
    if (await copyToClipboard(content)) setCopiedAt(Date.now());
  };
  return (
    <PanelButton label={copiedAt ? 'Response copied' : 'Copy response'} onClick={() => void copy()}>
      {copiedAt ? <Check size={14} aria-hidden /> : <Copy size={14} aria-hidden />}
    </PanelButton>
  );
};
