import { config } from 'zod/v4/core';

// The page's policy forbids code made from text. Trying it all the same takes time at every start.
config({ jitless: true });
