import { Spinner } from '@morvela/ui';

/**
 * Lies over what is about to be replaced, which can still be read and used. An answer that comes at once is not
 * announced.
 */
export const LoadingLayer = ({ text }: { text: string }) => (
  <output className="pointer-events-none absolute inset-0 z-3 flex items-center justify-center bg-surface-card/60 transition-opacity delay-300 duration-150 starting:opacity-0">
    <span className="flex flex-col items-center gap-3 rounded-xl bg-surface-card px-5 py-4 text-[13px] text-neutral-600 shadow-md">
      <Spinner size="large" />
      {text}
    </span>
  </output>
);
