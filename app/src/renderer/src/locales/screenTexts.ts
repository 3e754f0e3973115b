import { i18n, type Texts } from './catalogue.ts';
import { enClients } from './enClients.ts';
import { enComponents } from './enComponents.ts';
import { enFinances } from './enFinances.ts';
import { enForum } from './enForum.ts';
import { enHelp } from './enHelp.ts';
import { enHrms } from './enHrms.ts';
import { enInbox } from './enInbox.ts';
import { enKnowledgebase } from './enKnowledgebase.ts';
import { enOnboarding } from './enOnboarding.ts';
import { enSettings } from './enSettings.ts';
import { enTaskTriage } from './enTaskTriage.ts';
import { enUserManagement } from './enUserManagement.ts';
import { enWidgets } from './enWidgets.ts';

const texts: Omit<Texts, 'common' | 'auth' | 'passwordChange'> = {
  clients: enClients,
  taskTriage: enTaskTriage,
  settings: enSettings,
  userManagement: enUserManagement,
  finances: enFinances,
  onboarding: enOnboarding,
  components: enComponents,
  widgets: enWidgets,
  inbox: enInbox,
  knowledgebase: enKnowledgebase,
  help: enHelp,
  hrms: enHrms,
  forum: enForum,
};

for (const [namespace, bundle] of Object.entries(texts)) i18n.addResourceBundle('en', namespace, bundle);
