/** The view of a screen that is still to come. */
export const comingSoon = () => import('./ComingSoon.tsx').then(file => file.ComingSoon);
