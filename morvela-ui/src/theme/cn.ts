import { extendTailwindMerge } from 'tailwind-merge';
import { duration, easing, sizing, typeSizes } from './tokens.ts';

/** Joins class names; of two that set the same property under the same conditions, the later one stays. */
export const cn = extendTailwindMerge({
  // The names that `morvelaPreset` adds to Tailwind's own.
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
