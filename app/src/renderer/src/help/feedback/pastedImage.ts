const isImage = ({ type }: { type: string }) => type.startsWith('image/');

/** The first picture on a clipboard. Screenshots have no name of their own. */
export const pastedImage = ({ items, files }: Pick<DataTransfer, 'items' | 'files'>): File | undefined => {
  const copied = Array.from(items)
    .filter(item => item.kind === 'file' && isImage(item))
    .map(item => item.getAsFile());
  const image = copied.find(file => file !== null) ?? Array.from(files).find(isImage);
  if (!image) return undefined;
  const ending = image.type.slice('image/'.length).replace('jpeg', 'jpg') || 'png';
  const name = image.name && image.name !== 'image' ? image.name : `screenshot.${ending}`;
  return new File([image], name, { type: image.type });
};
