import type { TriageDecision } from '@morvela/contract/inbox';
import { Bot } from 'lucide-react';
import { componentsTexts } from '../../locales/enComponents.ts';
import { describeAiSkip } from './insightCards.ts';

/** Says that a message was looked at, and why it became no task. */
export const AiSkipNotice = ({ decision }: { decision: TriageDecision }) => {
  const { t } = componentsTexts;
  const { headline, reason, percent } = describeAiSkip(decision);
  return (
    <output className="flex gap-2.5 rounded-lg border border-warning-400/30 bg-warning-400/10 px-4 py-3 text-[13px] leading-5 text-neutral-700">
      <Bot size={18} aria-hidden className="mt-0.5 shrink-0 text-warning-600" />
      <div className="min-w-0">
        <p className="font-semibold text-neutral-900">{t('emailViewer.aiSkipped')}</p>
        <p>{headline}</p>
        {reason && <p className="wrap-anywhere">{reason}</p>}
        <p className="mt-1 text-xs text-neutral-600">
          {percent !== undefined && `${t('emailViewer.aiConfidence', { percent })} · `}
          {t('emailViewer.aiSkipHint')}
        </p>
      </div>
    </output>
  );
};
