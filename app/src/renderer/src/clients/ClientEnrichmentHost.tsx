/** Where clients being filled in from the government portals show their progress. */
export const ClientEnrichmentHost = () => null;
