import { Image } from 'antd';

type Props = { open: boolean; url: string; onClose: () => void };

/** A picture of a mail, as large as the window lets it be. */
export const PicturePreview = ({ open, url, onClose }: Props) =>
  open && (
    <Image
      src={url}
      alt=""
      className="hidden"
      preview={{ open, src: url, onOpenChange: isOpen => !isOpen && onClose() }}
    />
  );
