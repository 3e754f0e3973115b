import plugin from 'tailwindcss/plugin';
import {
  duration,
  easing,
  focusShadow,
  fontFamily,
  palette,
  radius,
  shadow,
  sizing,
  spacing,
  typeSizes,
} from './tokens.ts';

const px = (value: number) => `${value}px`;

const mapValues = <From, To>(record: Record<string, From>, toValue: (value: From) => To) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, toValue(value)]));

const properties = (prefix: string, record: Record<string, string>) =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [`--${prefix}-${key}`, value]));

const { neutral, primary, success, warning, danger, accent, info, priority, surface, border } = palette;

const customProperties = {
  ...properties('color-neutral', neutral),
  ...properties('color-primary', { 50: primary[50], 600: primary[600], 700: primary[700] }),
  ...properties('color-accent', { indigo: accent.indigo }),
  ...properties('color-success', success),
  ...properties('color-warning', warning),
  ...properties('color-danger', { 400: danger[400] }),
  ...properties('color-info', info),
  ...properties('color-priority', priority),
  ...properties('color-surface', { page: surface.page, card: surface.card }),
  ...properties('color-border', border),
  '--font-family-sans': fontFamily,
  ...properties(
    'text',
    mapValues(typeSizes, ([size]) => px(size)),
  ),
  ...properties('space', mapValues(spacing, px)),
  ...properties('radius', mapValues(radius, px)),
  ...properties('shadow', shadow),
  ...properties('size', mapValues(sizing, px)),
  ...properties('duration', duration),
  ...properties('ease', easing),
};

/** The kit's scales for Tailwind, on top of its own colours and steps; the stylesheet loads it with `@plugin`. */
export const morvelaPreset = plugin(api => api.addBase({ ':root': customProperties }), {
  theme: {
    extend: {
      colors: palette,
      fontFamily: { sans: fontFamily },
      fontSize: mapValues(typeSizes, ([size, lineHeight]): [string, string] => [px(size), px(lineHeight)]),
      borderRadius: { DEFAULT: px(radius.md), ...mapValues(radius, px) },
      boxShadow: { ...shadow, primary: focusShadow },
      spacing: mapValues(sizing, px),
      transitionDuration: duration,
      transitionTimingFunction: easing,
    },
  },
});

export default morvelaPreset;
