// In a file without schemas: the screens' frame needs these before anything is checked.
export const THREADS_PAGE_SIZE = 10;
export const MESSAGES_PAGE_SIZE = 20;
