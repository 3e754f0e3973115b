import type { ComponentProps } from 'react';

type Props = ComponentProps<'svg'>;

const LINES = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

// Part of the page rather than pictures: the browser would set up a document of its own for each.

/** Decoration beside the name, unless it gets a label. */
export const MorvelaIcon = (props: Props) => (
  <svg viewBox="0 0 512 512" role="img" aria-hidden={props['aria-label'] === undefined} {...props}>
    <rect width="512" height="512" rx="116" fill="#059669" />
    <g {...LINES} stroke="#fff" strokeWidth="56">
      <path d="M134 286v90M378 246v130" opacity=".55" />
      <path d="M134 186l92 106 152-150" />
    </g>
  </svg>
);

/** The name, in the colour of the text around it. */
export const MorvelaWordmark = (props: Props) => (
  <svg viewBox="0 0 396 84" role="img" aria-label="Morvela" {...props}>
    <g {...LINES} stroke="currentColor" strokeWidth="12">
      <path d="M8 76V12l30 38L68 12v64" />
      <circle cx="112" cy="54" r="22" />
      <path d="M158 76V32M158 54a22 22 0 0 1 22-22h3" />
      <path d="M200 32l20 44 20-44" />
      <path d="M256 54h44a22 22 0 1 0-7 16" />
      <path d="M320 8v68" />
      <circle cx="366" cy="54" r="22" />
      <path d="M388 32v44" />
    </g>
  </svg>
);
