import type { Feature } from './Feature.ts';
import { chatFeature } from './chat/chatFeature.ts';
import { circleFeature } from './circle/circleFeature.ts';
import { clientsFeature } from './clients/clientsFeature.ts';
import { dashboardFeature } from './dashboard/dashboardFeature.ts';
import { financesFeature } from './finances/financesFeature.ts';
import { forumFeature } from './forum/forumFeature.ts';
import { helpFeature } from './help/helpFeature.ts';
import { hrmsFeature } from './hrms/hrmsFeature.ts';
import { inboxFeature } from './inbox/inboxFeature.ts';
import { knowledgebaseFeature } from './knowledgebase/knowledgebaseFeature.ts';
import { settingsFeature } from './settings/settingsFeature.ts';
import { tasksFeature } from './tasks/tasksFeature.ts';
import { usersFeature } from './users/usersFeature.ts';

/** Every feature of the screens, in the order of the sidebar. A new one adds one line. */
export const features: readonly Feature[] = [
  dashboardFeature,
  inboxFeature,
  chatFeature,
  tasksFeature,
  clientsFeature,
  circleFeature,
  forumFeature,
  knowledgebaseFeature,
  financesFeature,
  usersFeature,
  hrmsFeature,
  settingsFeature,
  helpFeature,
];
