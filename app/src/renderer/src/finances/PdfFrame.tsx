type Props = { url: string; title: string; className: string };

/** The page as wide as the frame, without the list of pages beside it. */
const VIEW = '#view=FitH&navpanes=0';

export const PdfFrame = ({ url, title, className }: Props) => (
  // oxlint-disable-next-line react/iframe-missing-sandbox -- no sandbox lets the PDF viewer in
  <iframe src={url + VIEW} title={title} className={className} />
);
