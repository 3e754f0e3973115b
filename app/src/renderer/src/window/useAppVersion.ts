import { useEffect, useState } from 'react';

/** The application's version; empty until the host has told it. */
export const useAppVersion = () => {
  const [version, setVersion] = useState('');
  useEffect(() => {
    // Without a version the screens simply show none.
    window.api?.app?.getVersion?.().then(setVersion, () => {});
  }, []);
  return version;
};
