import { parseSync, Visitor, type Plugin } from 'vite';

const STYLESHEET = 'virtual:control-kit/';
const CONTROL_KIT = /[\\/]node_modules[\\/](?:antd|@ant-design|@rc-component)[\\/].*\.js$/;
const CONFIG_PROVIDER = /[\\/]antd[\\/]es[\\/]config-provider[\\/]index\.js$/;
const STYLE_REGISTRATION = /^gen(?:StyleHooks|SubStyleComponent|ComponentStyleHook)$/;

/**
 * The control kit writes its stylesheet in the browser, component by component, before it can paint. In a build this
 * plugin writes it beforehand: each component's rules become a stylesheet that travels with the component's code,
 * and the functions that would have made them are left out. Only the theme's variables are still set in the browser.
 */
export function readyStyles(): Plugin {
  let stylesheets = new Map<string, string>();
  return {
    name: 'morvela-ready-styles',
    apply: 'build',
    config: () => ({
      define: { 'import.meta.env.READY_STYLES': 'true' },
      // None of these packages does anything when merely imported, but most of them don't say so.
      build: {
        rolldownOptions: { treeshake: { moduleSideEffects: [{ test: CONTROL_KIT, sideEffects: false }] } },
      },
    }),
    async buildStart() {
      // Here rather than at the top: it loads the whole control kit, which a development server need not wait for.
      const { drawStylesheets } = await import('./drawStylesheets.ts');
      stylesheets = drawStylesheets();
    },
    resolveId: {
      filter: { id: /^virtual:control-kit\// },
      handler: id => `\0${id}`,
    },
    load: {
      filter: { id: /^\0virtual:control-kit\// },
      handler(id) {
        const component = id.slice(STYLESHEET.length + 1, -'.css'.length);
        return (
          stylesheets.get(component) ??
          this.error(`drawStylesheets() draws nothing for the control kit's ${component}`)
        );
      },
    },
    transform: {
      filter: {
        id: CONTROL_KIT,
        code: /\bgen(?:StyleHooks|SubStyleComponent|ComponentStyleHook)\(|\bIconStyle\b/,
      },
      handler(code, id) {
        const { components, rest } = takeOutStyles(code);
        if (CONFIG_PROVIDER.test(id)) components.push('Shared');
        const imports = components.map(component => `import '${STYLESHEET}${component}.css';\n`);
        return { code: imports.join('') + rest, map: null };
      },
    },
  };
}

/** A component registers its styles by name: `genStyleHooks('Button', styles, …)` or `genStyleHooks(['Input', 'OTP'], …)`. */
function takeOutStyles(code: string) {
  const components: string[] = [];
  let rest = code;
  let removed = 0;
  new Visitor({
    CallExpression({ callee, arguments: [name, styles] }) {
      if (callee.type !== 'Identifier' || !STYLE_REGISTRATION.test(callee.name) || !name || !styles) return;
      const names = code.slice(name.start, name.end).match(/(?<=')\w+(?=')/g);
      if (!names) return;
      components.push(`${names[0]}-${names.at(-1)}`);
      const before = rest.slice(0, styles.start - removed);
      rest = `${before}() => []${rest.slice(styles.end - removed)}`;
      removed = code.length - rest.length;
    },
  }).visit(parseSync('styles.js', code).program);
  return { components, rest };
}
