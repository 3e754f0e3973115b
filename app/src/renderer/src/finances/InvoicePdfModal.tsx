import { Button, Modal } from '@morvela/ui';
import { Download } from 'lucide-react';
import { componentsTexts } from '../locales/enComponents.ts';
import { PdfFrame } from './PdfFrame.tsx';

type Props = {
  /** Empty while the dialog is closed. */
  pdfUrl: string;
  title: string;
  onClose: () => void;
  onSave: () => void;
};

/** Shows a PDF over the screen that one is on. */
export const InvoicePdfModal = ({ pdfUrl, title, onClose, onSave }: Props) => {
  const { t } = componentsTexts;
  return (
    <Modal
      open={pdfUrl !== ''}
      title={title}
      width={920}
      footer={null}
      destroyOnHidden
      className="top-15"
      onCancel={onClose}
    >
      {pdfUrl && (
        <div className="grid gap-3">
          <PdfFrame
            url={pdfUrl}
            title={t('invoicePdfModal.iframeTitle')}
            className="h-[min(70vh,calc(100vh-240px))] w-full border"
          />
          <Button
            variant="primary"
            className="justify-self-end"
            icon={<Download size={14} />}
            onClick={onSave}
          >
            {t('invoicePdfModal.downloadPdf')}
          </Button>
        </div>
      )}
    </Modal>
  );
};
