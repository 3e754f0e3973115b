import i18next from 'i18next';
import { initReactI18next } from 'react-i18next';

/** Every text of the screens, by namespace. A wrong key or a forgotten value does not compile. */
export interface Texts {}

declare module 'i18next' {
  interface CustomTypeOptions {
    defaultNS: 'common';
    resources: Texts;
  }
}

export const i18n = i18next;

void i18n.use(initReactI18next).init({
  lng: 'en',
  fallbackLng: 'en',
  defaultNS: 'common',
  resources: {},
  interpolation: { escapeValue: false },
  initAsync: false,
});

/** Answers how a text of the namespace is looked up: whoever shows one imports it, and so has the texts themselves. */
export const addTexts = <Namespace extends keyof Texts>(namespace: Namespace, bundle: Texts[Namespace]) => {
  i18n.addResourceBundle('en', namespace, bundle);
  return { t: i18n.getFixedT(null, namespace) };
};
