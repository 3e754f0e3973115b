import { Spinner } from '@morvela/ui';

/**
 * Lies over what is about to be replaced, which can still be read and used. An answer that comes at once is not
 * announced.
 */
export const LoadingLayer = ({ text }: { text: string }) => (
  <output className="pointer-events-none absolute inset-0 z-3 flex flex-col items-center justify-center gap-3 bg-surface-card/60 text-[13px] text-neutral-600 transition-opacity delay-300 duration-150 starting:opacity-0">
    <Spinner size="large" />
    {text}
  </output>
);
