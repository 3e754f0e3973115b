/** A document of tax law. The knowledge base answers without the usual envelope, in names with underscores. */
export type KnowledgeDocument = {
  title: string;
  reference: string | null;
  published_on: string | null;
  effective_on: string | null;
  /** The official source. */
  url: string | null;
  source_label: string;
  ai_summary: string | null;
  /** Summaries are switched on: a missing one is still being written. */
  ai_summary_available: boolean;
  ai_key_points: string[] | null;
  /** In Markdown, with tables. */
  content: string | null;
};

/** How a document is linked with another one. */
export type KnowledgeRelation = {
  id: string;
  title: string;
  source_label: string;
  published_on: string | null;
  is_verified: boolean;
  edge_type: 'amends' | 'references' | 'text_amendment' | 'depends_on';
  /** "outgoing" where the document asked for is the one that amends, refers and so on. */
  direction: 'outgoing' | 'incoming';
};
