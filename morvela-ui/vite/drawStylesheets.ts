import { createCache, extractStyle, StyleProvider } from '@ant-design/cssinjs';
import * as controls from 'antd';
import { createElement as draw, type ComponentType, type ReactNode } from 'react';
import { renderToString } from 'react-dom/server';
import { morvelaTheme } from '../src/theme/morvelaTheme.ts';

const {
  Affix,
  Badge,
  Cascader,
  ConfigProvider,
  Dropdown,
  Input,
  Layout,
  message,
  Modal,
  notification,
  Space,
  Tag,
} = controls;

type Panel = ComponentType<{ type?: string }>;
const panelOf = (control: object) =>
  (control as { _InternalPanelDoNotUseOrYouWillBeFired: Panel })._InternalPanelDoNotUseOrYouWillBeFired;

/** What the control kit does not export by itself, or styles only once an input asks for it. */
const parts = (): ReactNode[] => [
  draw(Affix, null, draw('i')),
  draw(Badge.Ribbon),
  draw(Cascader.Panel),
  draw(Dropdown, { menu: { items: [] } }, draw('i')),
  draw(Input.OTP),
  draw(Input.Password),
  draw(Input.Search),
  draw(Input.TextArea),
  draw(Layout.Sider),
  draw(panelOf(message)),
  draw(panelOf(Modal), { type: 'confirm' }),
  draw(panelOf(notification)),
  draw(ConfigProvider, { theme: { token: { wireframe: true } } }, draw(controls.Pagination)),
  draw(Space.Addon),
  draw(Tag, { color: 'blue' }),
  draw(Tag, { color: 'success' }),
];

const isComponent = ([name]: [string, unknown]) =>
  /^[A-Z]/.test(name) && !['Affix', 'ConfigProvider', 'Dropdown', 'Grid'].includes(name);

// The page's stylesheet names the same order; whichever comes first in the build settles it.
const LAYERS = '@layer theme, base, antd, components, utilities;';

// For pages that are drawn on a server, which ours are not.
const CACHE_MARK = /\.data-ant-cssinjs-cache-path\{[^}]*\}/;

/** Draws every component of the control kit once and gathers the styles that each registers, by component. */
export function drawStylesheets() {
  const cache = createCache();
  const components = Object.entries(controls)
    .filter(isComponent)
    .map(([, control]) => draw(control as ComponentType));
  for (const component of [...components, ...parts()]) {
    const theme = { ...morvelaTheme, hashed: false };
    renderToString(draw(StyleProvider, { cache }, draw(ConfigProvider, { theme }, component)));
  }

  const stylesheets = new Map<string, string>();
  for (const [path, entry] of cache.cache) {
    const [kind, , component = ''] = path.split('%');
    if (kind !== 'style') continue;
    const own = createCache();
    own.cache.set(path, entry);
    const styles = extractStyle(own, { plain: true, types: 'style' }).replace(CACHE_MARK, '');
    stylesheets.set(component, `${stylesheets.get(component) ?? LAYERS}@layer antd{${styles}}`);
  }
  return stylesheets;
}
