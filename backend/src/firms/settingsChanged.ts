import { afterCommit, type Tx } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { audience, publish } from '../realtime/publish.ts';

const whoSeesSettings = audience('firm-settings', member => can(member, 'settings:view'))(null);

/** Belongs to each change of the firm's settings: open windows show what holds now. */
export const settingsChanged = (tx: Tx, { firmId }: Member) =>
  afterCommit(tx, () => publish(firmId, whoSeesSettings, { type: 'settings-changed', data: {} }));
