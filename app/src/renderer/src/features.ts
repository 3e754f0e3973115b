import type { RealtimeFrame } from '@morvela/contract/realtime';
import { assistantFeature } from './assistant/assistantFeature.ts';
import { chatFeature } from './chat/chatFeature.ts';
import { circleFeature } from './circle/circleFeature.ts';
import { clientProfileFeature } from './clientProfile/clientProfileFeature.ts';
import { clientsFeature } from './clients/clientsFeature.ts';
import { dashboardFeature } from './dashboard/dashboardFeature.ts';
import { errorReportsFeature } from './errorReports/errorReportsFeature.ts';
import type { Feature } from './Feature.ts';
import { financesFeature } from './finances/financesFeature.ts';
import { forumFeature } from './forum/forumFeature.ts';
import { helpFeature } from './help/helpFeature.ts';
import { hrmsFeature } from './hrms/hrmsFeature.ts';
import { huddlesFeature } from './huddles/huddlesFeature.ts';
import { inboxFeature } from './inbox/inboxFeature.ts';
import { knowledgebaseFeature } from './knowledgebase/knowledgebaseFeature.ts';
import { mailInboxFeature } from './mailInbox/mailInboxFeature.ts';
import { notificationsFeature } from './notifications/notificationsFeature.ts';
import { peopleFeature } from './people/peopleFeature.ts';
import { sessionFeature } from './session/sessionFeature.ts';
import { settingsFeature } from './settings/settingsFeature.ts';
import type { Slices } from './store/store.ts';
import { tasksFeature } from './tasks/tasksFeature.ts';
import { widgetsFeature } from './widgets/widgetsFeature.ts';

const all = [
  dashboardFeature,
  mailInboxFeature,
  chatFeature,
  tasksFeature,
  clientsFeature,
  clientProfileFeature,
  circleFeature,
  forumFeature,
  knowledgebaseFeature,
  financesFeature,
  peopleFeature,
  hrmsFeature,
  settingsFeature,
  helpFeature,
  assistantFeature,
  notificationsFeature,
  widgetsFeature,
  errorReportsFeature,
  huddlesFeature,
  inboxFeature,
  sessionFeature,
] as const;

/** Every feature of the screens, in the order of the sidebar. A new one adds one line above. */
export const features: readonly Feature[] = all;

/** All their screens. */
export const screens = features.flatMap(feature => feature.screens ?? []);

type Declared<Part extends 'frames' | 'slices'> = (typeof all)[number] extends infer One
  ? One extends { [Name in Part]: infer Entries }
    ? keyof Entries
    : never
  : never;

/** Frames that nobody hears and slices that nobody brings. None may be left, so whatever is doesn't compile here. */
type Forgotten = Exclude<RealtimeFrame['type'] | keyof Slices, Declared<'frames'> | Declared<'slices'>>;
export const forgotten: { [Name in Forgotten]: 'must be declared by the feature that it concerns' } = {};
