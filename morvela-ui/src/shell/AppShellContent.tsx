import type { CSSProperties, ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type AppShellContentProps = { className?: string; style?: CSSProperties; children?: ReactNode };

export function AppShellContent({ className, style, children }: AppShellContentProps) {
  return (
    <main className={cn('morvela-shell__content', className)} style={style}>
      {children}
    </main>
  );
}
