import { existsSync } from 'node:fs';
import { access, constants, mkdir, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { Refusal } from './http/refusals.ts';
import { CannotStart, settings } from './settings.ts';

const MB = 1024 * 1024;
const ROOM_OF_NEW_DATABASE = 200 * MB;
/** The database's log grows by as much at a time, and without it everything stands still. */
const LOG_STEP = 16 * MB;
/** Files must not take it. */
const ROOM_OF_DATABASE = 3 * LOG_STEP;

const roomOfDatabase = () => (settings.databaseUrl ? 0 : ROOM_OF_DATABASE);

type Trouble = 'full' | 'closed';

/** Says at once what would otherwise become a riddle in the database's log. */
export const openDataFolder = async () => {
  const { dataFolder } = settings;
  // Where it fails, the folder is missing or closed afterwards, and that is what can be said about it.
  await mkdir(dataFolder, { recursive: true, mode: 0o700 }).catch(() => undefined);
  const isNew = !settings.databaseUrl && !existsSync(join(dataFolder, 'database'));
  const room = isNew ? ROOM_OF_NEW_DATABASE : roomOfDatabase();
  const trouble = await findTrouble(room);
  const advice = 'name another folder in MORVELA_DATA';
  if (trouble === 'full')
    throw new CannotStart(
      `The disk of ${dataFolder} is full. Morvela needs ${Math.max(1, room / MB)} MB there: make room, or ${advice}.`,
    );
  if (trouble)
    throw new CannotStart(
      `Morvela cannot write to ${dataFolder}. See to it that it may and that the disk is not read-only, or ${advice}.`,
    );
};

/** Before a file comes that would fill the disk, or a mail that could not be kept. */
export const refuseWithoutRoom = async (bytes = 0) => {
  const trouble = await findTrouble(roomOfDatabase() + bytes);
  if (trouble) throw diskRefusal(trouble);
};

/** What to answer if a failure was the disk's: of a file, or of the database, which may be gone because of it. */
export const refusalOfDisk = async (error: Error & { code?: string }, isDatabaseAway: boolean) => {
  const trouble = troubleOf(error) ?? (isDatabaseAway ? await findTrouble(LOG_STEP) : null);
  return trouble && diskRefusal(trouble);
};

/** Why nothing could be written there now, in words. */
export const describeDiskTrouble = async (folder: string) => {
  const trouble = await findTrouble(LOG_STEP, folder);
  return trouble && TEXTS[trouble];
};

const findTrouble = async (room: number, folder = settings.dataFolder): Promise<Trouble | null> => {
  const disk = await access(folder, constants.W_OK).then(
    () => statfs(folder),
    () => null,
  );
  if (!disk) return 'closed';
  return disk.bavail * disk.bsize <= room ? 'full' : null;
};

const troubleOf = ({ code = '', message }: Error & { code?: string }): Trouble | null => {
  // The last one is PostgreSQL's.
  if (['ENOSPC', 'EDQUOT', '53100'].includes(code)) return 'full';
  return code === 'EROFS' || message.includes('Read-only file system') ? 'closed' : null;
};

const diskRefusal = (trouble: Trouble) => new Refusal(507, TEXTS[trouble], 'DISK_TROUBLE');

const TEXTS: Record<Trouble, string> = {
  full: 'The disk that Morvela saves to is full. Please ask whoever looks after it to make room.',
  closed: 'Morvela cannot write to its disk any more. Please tell whoever looks after it.',
};
