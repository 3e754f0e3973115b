/**
 * The screens that people wait for first come in one file each, with all that they need and the ones before them lack:
 * on its own, every shared part becomes a file, and asking for dozens of them takes longer than reading them.
 */
const FIRST_SCREENS = [
  { name: 'signIn', files: /[\\/]LoginPage\.tsx$/ },
  { name: 'frame', files: /[\\/](?:ControlKit|screenTexts|AppLayout|ScreenInFrame)\.tsx?$/ },
  { name: 'tasks', files: /[\\/]TaskTriagePage\.tsx$/ },
];

export const screenFiles = {
  groups: [
    // What every screen needs stays with the page itself.
    { name: 'start', tags: ['$initial' as const], priority: FIRST_SCREENS.length + 1 },
    ...FIRST_SCREENS.map(({ name, files }, index) => ({
      name,
      test: files,
      priority: FIRST_SCREENS.length - index,
    })),
  ],
};
