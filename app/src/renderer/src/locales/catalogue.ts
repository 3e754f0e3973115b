import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';
import { enAuth } from './enAuth.ts';
import type { enClients } from './enClients.ts';
import { enCommon } from './enCommon.ts';
import type { enComponents } from './enComponents.ts';
import type { enFinances } from './enFinances.ts';
import type { enForum } from './enForum.ts';
import type { enHelp } from './enHelp.ts';
import type { enHrms } from './enHrms.ts';
import type { enInbox } from './enInbox.ts';
import type { enKnowledgebase } from './enKnowledgebase.ts';
import type { enOnboarding } from './enOnboarding.ts';
import { enPasswordChange } from './enPasswordChange.ts';
import type { enSettings } from './enSettings.ts';
import type { enTaskTriage } from './enTaskTriage.ts';
import type { enUserManagement } from './enUserManagement.ts';
import type { enWidgets } from './enWidgets.ts';

/** Every text of the screens, by namespace. A wrong key or a forgotten value does not compile. */
export type Texts = {
  common: typeof enCommon;
  auth: typeof enAuth;
  clients: typeof enClients;
  taskTriage: typeof enTaskTriage;
  settings: typeof enSettings;
  userManagement: typeof enUserManagement;
  finances: typeof enFinances;
  onboarding: typeof enOnboarding;
  passwordChange: typeof enPasswordChange;
  components: typeof enComponents;
  widgets: typeof enWidgets;
  inbox: typeof enInbox;
  knowledgebase: typeof enKnowledgebase;
  help: typeof enHelp;
  hrms: typeof enHrms;
  forum: typeof enForum;
};

declare module 'i18next' {
  interface CustomTypeOptions {
    defaultNS: 'common';
    resources: Texts;
  }
}

export const i18n = i18next;

// The sign-in page has these three. `screenTexts.ts` adds what the frame, the dashboard and the tasks show before any
// of them is drawn. A view that shows others imports `furtherTexts.ts`, which then comes with its code.
void i18n.use(initReactI18next).init({
  lng: 'en',
  fallbackLng: 'en',
  defaultNS: 'common',
  resources: { en: { common: enCommon, auth: enAuth, passwordChange: enPasswordChange } },
  interpolation: { escapeValue: false },
  initAsync: false,
});

export const addTexts = (texts: Partial<Texts>) => {
  for (const [namespace, bundle] of Object.entries(texts)) i18n.addResourceBundle('en', namespace, bundle);
};
