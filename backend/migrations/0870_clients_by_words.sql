-- How many clients a search finds is counted here when it has parts of words that are too short for the trigrams, or that
-- most clients have. The clients themselves take twice as long to go through.
create index clients_by_words on clients (firm_id) include (search_text, is_active, type);
