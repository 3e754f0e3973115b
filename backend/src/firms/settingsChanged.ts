import { afterCommit, type Tx } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { audience, publish } from '../realtime/publish.ts';

const whoSeesSettings = audience('firm-settings', member => can(member, 'settings:view'))(null);

/** Belongs to each change of the firm's settings: they are saved whole, so a window that knows the old ones would undo it. */
export const settingsChanged = (tx: Tx, { firmId }: Member) =>
  afterCommit(tx, () => publish(firmId, whoSeesSettings, { type: 'settings-changed', data: {} }));
