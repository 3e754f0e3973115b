/** A client of the firm, as pickers and filters show it. */
export type Client = {
  id: string;
  /** Missing until the government portals have told it. */
  name?: string;
  /** False only for a disabled client. */
  isActive?: boolean;
};

export type ClientListQuery = {
  limit?: number;
  page?: number;
  /** Part of a name or e-mail address. */
  search?: string;
  isActive?: boolean;
};
