import type { LeaveRequest } from '@morvela/contract/leave';
import { Button } from '@morvela/ui';
import { Paperclip } from 'lucide-react';
import { openInViewer } from '../../assets/openInViewer.ts';
import { useToast } from '../../notices/useToast.ts';

type Props = { document: NonNullable<LeaveRequest['document']> };

/** Opens what somebody has sent along with their request, such as a medical certificate. */
export const LeaveDocumentLink = ({ document: { fileName, url } }: Props) => {
  const toast = useToast();
  return (
    <Button
      variant="link"
      className="h-auto gap-1 p-0 text-xs"
      title={fileName}
      icon={<Paperclip size={12} aria-hidden />}
      onClick={() => void openInViewer(url).catch(() => toast.error('Could not open the document.'))}
    >
      View document
    </Button>
  );
};
