/**
 * The screens that people wait for first come in one file each, with all that they need and the ones before them lack:
 * on its own, every shared part becomes a file, and asking for dozens of them takes longer than reading them.
 */
const FIRST_SCREENS = [
  { name: 'signIn', files: /[\\/]LoginPage\.tsx$/ },
  { name: 'frame', files: /[\\/](?:AppLayout|ScreenInFrame)\.tsx?$/ },
  { name: 'tasks', files: /[\\/]TaskTriagePage\.tsx$/ },
  { name: 'dashboard', files: /[\\/]DashboardPage\.tsx$/ },
  { name: 'controls', files: /[\\/](?:ControlKit|overlays|Modal|Select)\.tsx?$/ },
];

/** Parts that signing in and the frame share. The frame would otherwise wait for the forms that people sign in with. */
const SHARED_PARTS = [
  /[\\/]node_modules[\\/](?:react-i18next|lucide-react)[\\/]/,
  /[\\/](?:EnvBadge\.tsx|FormField\.tsx|MorvelaLogo\.tsx|windowDrag\.css)$/,
];

export const screenFiles = {
  groups: [
    // What every screen needs comes with the page itself, in two files that are read side by side.
    {
      name: 'react',
      test: /[\\/]node_modules[\\/](?:react|react-dom|scheduler)[\\/]/,
      priority: FIRST_SCREENS.length + 3,
    },
    { name: 'start', tags: ['$initial' as const], priority: FIRST_SCREENS.length + 2 },
    {
      name: 'shared',
      test: (file: string) => SHARED_PARTS.some(part => part.test(file)),
      minShareCount: 2,
      priority: FIRST_SCREENS.length + 1,
    },
    ...FIRST_SCREENS.map(({ name, files }, index) => ({
      name,
      test: files,
      priority: FIRST_SCREENS.length - index,
    })),
  ],
};
