import { Button } from '@morvela/ui';
import { useId } from 'react';
import { copyToClipboard } from '../../browser/copyToClipboard.ts';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { useToast } from '../../notices/useToast.ts';

/** What somebody was writing about a task that was taken from them meanwhile. */
export const UnsentComment = ({ text }: { text: string }) => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const fieldId = useId();
  const copy = async () => {
    if (await copyToClipboard(text)) toast.success(t('detail.commentCopied'));
  };
  return (
    <div className="mb-4 grid w-full max-w-lg gap-2 rounded-lg border bg-surface-card p-4 text-[13px]">
      <label htmlFor={fieldId} className="font-semibold text-neutral-900">
        {t('detail.unsentComment')}
      </label>
      <p className="text-neutral-600">{t('detail.unsentCommentHint')}</p>
      <textarea
        id={fieldId}
        readOnly
        rows={4}
        value={text}
        className="w-full resize-none rounded border p-2 text-neutral-900 outline-none focus:border-primary-600"
      />
      <Button variant="primary" size="small" className="justify-self-end" onClick={() => void copy()}>
        {t('detail.copyComment')}
      </Button>
    </div>
  );
};
