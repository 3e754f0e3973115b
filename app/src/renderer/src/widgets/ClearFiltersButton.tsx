import { X } from 'lucide-react';
import { commonTexts } from '../locales/enCommon.ts';

type Props = { onClick: () => void; heightClass?: string };

export const ClearFiltersButton = ({ onClick, heightClass = 'h-9' }: Props) => {
  const { t } = commonTexts;
  return (
    <button
      type="button"
      onClick={onClick}
      className={`inline-flex shrink-0 cursor-pointer items-center gap-1.5 rounded-lg border bg-surface-card px-3 text-[13px] font-medium text-neutral-600 transition-colors hover:border-danger-400/40 hover:bg-danger-400/5 hover:text-danger-500 focus-visible:outline-2 focus-visible:outline-primary-600 ${heightClass}`}
    >
      <X size={14} aria-hidden />
      {t('filters.clear', 'Clear filters')}
    </button>
  );
};
