import { eq } from 'drizzle-orm';
import type { Readable } from 'node:stream';
import { inFirm } from '../database/database.ts';
import { fileStore } from '../files/fileStore.ts';
import { type Asset, assets } from './assetTable.ts';
import { cleanFileName } from './fileNames.ts';

type MadeFile = {
  fileName: string;
  mimeType: string;
  bytes: Readable;
  /** Who may ask for its address. */
  forUserId: string;
  /** An export need not lie around once it was downloaded. */
  expiresAt?: Date;
};

/** For what the backend makes itself, such as exports and PDFs. `assetAddress` says where it can be read. */
export const storeMadeFile = async (
  firm: { firmId: string },
  { fileName, mimeType, bytes, forUserId, expiresAt }: MadeFile,
): Promise<Asset> => {
  const { firmId } = firm;
  const expected = { firmId, fileName: cleanFileName(fileName), mimeType, size: 0, expiresAt };
  const [file] = await inFirm(firm, tx =>
    tx
      .insert(assets)
      .values({ ...expected, uploadedByUserId: forUserId })
      .returning(),
  );
  if (!file) throw new Error('The file was not announced');
  await fileStore().write(file.id, bytes);
  const kept = { size: (await fileStore().settle(file.id, 0)) ?? 0, confirmedAt: new Date() };
  await inFirm(firm, tx => tx.update(assets).set(kept).where(eq(assets.id, file.id)));
  return { ...file, ...kept };
};
