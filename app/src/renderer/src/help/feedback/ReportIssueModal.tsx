import {
  ISSUE_SCREENSHOT_ACCEPT,
  ISSUE_SCREENSHOT_MAX_MB,
  issueReportSchema,
} from '@morvela/contract/feedback';
import { Input, InputTextArea } from '@morvela/ui';
import { Bug } from 'lucide-react';
import { type ClipboardEvent, type FormEvent, useState } from 'react';
import type { UploadedAsset } from '../../assets/assetsApi.ts';
import { AssetUpload } from '../../assets/AssetUpload.tsx';
import { FormField } from '../../forms/FormField.tsx';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { helpTexts } from '../../locales/enHelp.ts';
import { toasts } from '../../notices/toasts.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { useSubmitIssueReportMutation } from '../feedbackApi.ts';
import { pastedImage } from './pastedImage.ts';

type Props = { open: boolean; onClose: () => void };

export const ReportIssueModal = freshAtOpening<Props>(({ open, onClose, isShown }) => {
  const { t } = helpTexts;
  const [submitIssueReport, { isLoading }] = useSubmitIssueReportMutation();
  const [title, setTitle] = useState('');
  const [description, setDescription] = useState('');
  const [screenshot, setScreenshot] = useState<UploadedAsset>();
  const [isUploading, setIsUploading] = useState(false);
  const [pasted, setPasted] = useState<File>();
  const { error, fail, clearError } = useFailure(isShown);

  const paste = (event: ClipboardEvent) => {
    const image = pastedImage(event.clipboardData);
    if (!image) return;
    event.preventDefault();
    setPasted(image);
  };

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (isUploading || isLoading) return;
    clearError();
    const report = issueReportSchema.safeParse({ title, description, screenshotAssetId: screenshot?.id });
    if (!report.success) {
      const isTitle = report.error.issues[0]?.path[0] === 'title';
      fail(
        t(isTitle ? 'feedback.reportIssue.validationTitle' : 'feedback.reportIssue.validationDescription'),
      );
      return;
    }
    const answer = await submitIssueReport(report.data);
    if (answer.error) {
      fail(apiErrorMessage(answer.error, t('feedback.reportIssue.error')));
      return;
    }
    toasts.success(t('feedback.reportIssue.success'));
    onClose();
  };

  return (
    <FormModal
      open={open}
      onClose={onClose}
      width={480}
      icon={<Bug />}
      title={t('feedback.reportIssue.modalTitle')}
      error={error}
      onErrorClose={clearError}
      onSubmit={event => void submit(event)}
      isSubmitting={isLoading}
      isBlocked={isUploading}
      submitLabel={t('feedback.reportIssue.submit')}
      cancelLabel={t('feedback.reportIssue.cancel')}
    >
      <div className="grid gap-4">
        <FormField required label={t('feedback.reportIssue.titleLabel')}>
          <Input
            maxLength={200}
            value={title}
            onChange={({ target }) => setTitle(target.value)}
            placeholder={t('feedback.reportIssue.titlePlaceholder')}
          />
        </FormField>
        <FormField
          required
          label={t('feedback.reportIssue.descriptionLabel')}
          hint={t('feedback.reportIssue.pasteHint')}
        >
          <InputTextArea
            rows={3}
            maxLength={5000}
            value={description}
            onChange={({ target }) => setDescription(target.value)}
            onPaste={paste}
            placeholder={t('feedback.reportIssue.descriptionPlaceholder')}
          />
        </FormField>
        <FormField label={t('feedback.reportIssue.screenshotLabel')} htmlFor="issue-screenshot">
          <AssetUpload
            dropzone
            value={screenshot?.key}
            onChange={() => undefined}
            onAssetChange={setScreenshot}
            onUploadingChange={setIsUploading}
            accept={ISSUE_SCREENSHOT_ACCEPT}
            maxSizeMb={ISSUE_SCREENSHOT_MAX_MB}
            disabled={isLoading}
            incomingFile={pasted}
          />
        </FormField>
      </div>
    </FormModal>
  );
});
