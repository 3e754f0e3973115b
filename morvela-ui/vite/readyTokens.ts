import type { Plugin } from 'vite';

/** Derives palettes and sizes from the theme's few settings. */
const DERIVE = /[\\/]antd[\\/]es[\\/]theme[\\/]themes[\\/]default[\\/]index\.js$/;
/** Completes what was derived by everything that the components read. */
const COMPLETE = /[\\/]antd[\\/]es[\\/]theme[\\/]util[\\/]alias\.js$/;

/**
 * The control kit works out some five hundred colours and sizes from the theme at every start. In a build this plugin
 * does it beforehand, and the outcome stands in place of the functions. What a single component has of its own is
 * still added in the browser.
 */
export function readyTokens(): Plugin {
  return {
    name: 'morvela-ready-tokens',
    apply: 'build',
    load: {
      filter: { id: [DERIVE, COMPLETE] },
      async handler(id) {
        if (DERIVE.test(id)) return 'export default settings => settings;';
        // Here rather than at the top: it loads the whole control kit, which a development server need not wait for.
        const [{ theme }, { morvelaTheme }] = await Promise.all([
          import('antd'),
          import('../src/theme/morvelaTheme.ts'),
        ]);
        return `export default () => (${JSON.stringify(theme.getDesignToken(morvelaTheme))});`;
      },
    },
  };
}
