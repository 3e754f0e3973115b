import { Spinner } from '@morvela/ui';

/** Stands where a part of a screen will be. */
export const LoadingLine = ({ children }: { children: string }) => (
  <output className="flex items-center justify-center gap-2 py-10 text-[13px] text-neutral-600">
    <Spinner size="small" />
    {children}
  </output>
);
