import { addTexts } from './catalogue.ts';
import { enClients } from './enClients.ts';
import { enComponents } from './enComponents.ts';
import { enFinances } from './enFinances.ts';
import { enForum } from './enForum.ts';
import { enHelp } from './enHelp.ts';
import { enKnowledgebase } from './enKnowledgebase.ts';
import { enOnboarding } from './enOnboarding.ts';
import { enSettings } from './enSettings.ts';
import { enUserManagement } from './enUserManagement.ts';

addTexts({
  clients: enClients,
  settings: enSettings,
  userManagement: enUserManagement,
  finances: enFinances,
  onboarding: enOnboarding,
  components: enComponents,
  knowledgebase: enKnowledgebase,
  help: enHelp,
  forum: enForum,
});
