import { useAppVersion } from './useAppVersion.ts';

export const AppVersion = ({ className = '' }: { className?: string }) => {
  const version = useAppVersion();
  if (!version) return null;
  return (
    <span title={`Morvela v${version}`} className={`text-[10px] text-neutral-400 ${className}`}>
      v{version}
    </span>
  );
};
