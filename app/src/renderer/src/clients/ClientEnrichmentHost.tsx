/** Where clients being filled in from the government portals will show their progress. */
export const ClientEnrichmentHost = () => null;
