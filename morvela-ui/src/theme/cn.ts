import { extendTailwindMerge, type ClassNameValue } from 'tailwind-merge';
import { duration, easing, sizing, typeSizes } from './tokens.ts';

// Without the kit's own names the merger would take `text-md` for a colour and drop the real one.
const merge = /* @__PURE__ */ extendTailwindMerge({
  extend: {
    theme: {
      text: Object.keys(typeSizes),
      shadow: ['primary'],
      spacing: Object.keys(sizing),
      ease: Object.keys(easing),
    },
    classGroups: { duration: [{ duration: Object.keys(duration) }] },
  },
});

/** Joins class names; of two that set the same property under the same conditions, the later one stays. */
export const cn = (...values: ClassNameValue[]) => merge(...values);
