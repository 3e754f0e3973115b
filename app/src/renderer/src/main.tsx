import './app/app.css';
import './app/checkingWithoutEval.ts';
import './app/startFeatures.ts';
import { type ErrorInfo } from 'react';
import { createRoot } from 'react-dom/client';
import { HashRouter } from 'react-router';
import { App } from './app/App.tsx';
import { AppErrorBoundary } from './app/AppErrorBoundary.tsx';
import { AppProviders } from './app/AppProviders.tsx';
import { startDoubleClickGuard } from './app/doubleClickGuard.ts';
import { startFocusReturn } from './app/focusReturn.ts';
import { startHeldKeyGuard } from './app/heldKeyGuard.ts';
import { startKeyboardPlace } from './app/keyboardPlace.ts';
import { markPlatform } from './window/platform.ts';
import { installSubstituteBridge } from './app/substituteBridge.ts';
import { captureError, initRendererSentry } from './errorReports/rendererSentry.ts';
import { getFirebaseAuth } from './session/identityProvider.ts';
import { startUnsavedInputTracking } from './forms/unsavedInputTracking.ts';
import { startUpdateCallGuard } from './huddles/updateCallGuard.ts';

initRendererSentry();
markPlatform(document.documentElement);
installSubstituteBridge();
// From the first moment the host may ask whether a restart would hurt.
startUpdateCallGuard();
startUnsavedInputTracking();
startDoubleClickGuard();
startHeldKeyGuard();
startFocusReturn();
startKeyboardPlace(document.getElementById('root')!);

const report = (error: unknown, { componentStack }: ErrorInfo) =>
  void captureError(error, { componentStack });

/** It can look for its signed-in person meanwhile. Whatever is wrong with it shows when the session is restored. */
const startIdentity = () => {
  try {
    getFirebaseAuth();
  } catch {}
};

const root = createRoot(document.getElementById('root')!, {
  onUncaughtError: (error, info) => {
    report(error, info);
    console.error(error, info.componentStack);
  },
  onCaughtError: report,
  onRecoverableError: report,
});

startIdentity();
root.render(
  <AppErrorBoundary>
    <AppProviders>
      <HashRouter>
        <App />
      </HashRouter>
    </AppProviders>
  </AppErrorBoundary>,
);
