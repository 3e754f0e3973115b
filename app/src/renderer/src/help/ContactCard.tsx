import { Button, Card, Tooltip } from '@morvela/ui';
import { Check, Copy, type LucideIcon } from 'lucide-react';
import { useEffect, useState } from 'react';
import { copyToClipboard } from '../browser/copyToClipboard.ts';
import { helpTexts } from '../locales/enHelp.ts';

const COPIED_RESET_MS = 1600;

type Props = {
  icon: LucideIcon;
  title: string;
  description: string;
  value: string;
  link: string;
  action: string;
};

export const ContactCard = ({ icon: Icon, title, description, value, link, action }: Props) => {
  const { t } = helpTexts;
  const [isCopied, setIsCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return undefined;
    const end = setTimeout(() => setIsCopied(false), COPIED_RESET_MS);
    return () => clearTimeout(end);
  }, [isCopied]);
  const copy = async () => {
    if (await copyToClipboard(value)) setIsCopied(true);
  };

  return (
    <Card classNames={{ body: 'flex items-center gap-3 p-4' }}>
      <div className="min-w-0 flex-1">
        <h2 className="m-0 flex items-center gap-2 text-sm font-semibold text-neutral-900">
          <Icon size={16} className="shrink-0 text-primary-600" aria-hidden />
          {title}
        </h2>
        <div className="flex items-center gap-1">
          <Tooltip title={description}>
            <span className="truncate text-[13px] text-neutral-600 select-text">{value}</span>
          </Tooltip>
          <Button
            variant="text"
            size="small"
            aria-label={t('copyValue', { value })}
            className={`shrink-0 gap-1 px-1.5 text-xs ${isCopied ? 'text-primary-700' : 'text-neutral-500'}`}
            icon={isCopied ? <Check size={13} aria-hidden /> : <Copy size={13} aria-hidden />}
            onClick={() => void copy()}
          >
            {t(isCopied ? 'copied' : 'copy')}
          </Button>
        </div>
      </div>
      <Button variant="primary" href={link} target="_blank" rel="noreferrer">
        {action}
      </Button>
    </Card>
  );
};
