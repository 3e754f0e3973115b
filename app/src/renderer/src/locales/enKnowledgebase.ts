import { addTexts } from './catalogue.ts';

export const enKnowledgebase = {
  sections: {
    circulars: 'Circulars',
    notifications: 'Notifications',
    caselaws: 'Case Laws',
    pressreleases: 'Press Releases',
    articles: 'Articles',
  },
  searchPlaceholder: 'Search the knowledgebase…',
  filter: 'Filter',
  empty: 'No knowledgebase updates matched your search.',
  searching: 'Searching…',
  noResults: 'No documents matched your search.',
  detail: {
    loading: 'Loading document…',
    summaryLoading: 'Generating summary…',
    summaryEmpty: 'No summary could be generated for this document.',
    summaryDisabled: 'AI summaries are not enabled. Add an OpenAI key to turn them on.',
  },
} as const;

declare module './catalogue.ts' {
  interface Texts {
    knowledgebase: typeof enKnowledgebase;
  }
}

export const knowledgebaseTexts = addTexts('knowledgebase', enKnowledgebase);
