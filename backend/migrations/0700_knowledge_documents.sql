-- Documents of tax law, the same for every firm.
create table knowledge_documents (
  id uuid primary key default gen_random_uuid(),
  category text not null,
  title text not null,
  reference text,
  source_label text not null,
  published_on date,
  effective_on date,
  -- The official source.
  url text,
  ai_summary text,
  ai_key_points text[],
  -- In Markdown; null for a document that is only known by its address.
  content text,
  ingested_at timestamptz not null default now()
);
create index on knowledge_documents (published_on desc nulls last, id);
select share_between_firms('knowledge_documents');
revoke insert, update, delete on knowledge_documents from morvela_member;

create table knowledge_relations (
  document_id uuid not null references knowledge_documents on delete cascade,
  related_id uuid not null references knowledge_documents on delete cascade,
  edge_type text not null check (edge_type in ('amends', 'references', 'text_amendment', 'depends_on')),
  is_verified boolean not null default false,
  primary key (document_id, related_id, edge_type)
);
create index on knowledge_relations (related_id);
select share_between_firms('knowledge_relations');
revoke insert, update, delete on knowledge_relations from morvela_member;
