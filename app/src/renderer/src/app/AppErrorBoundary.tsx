import { Component, type ErrorInfo, type ReactNode } from 'react';
import { captureError } from '../errorReports/rendererSentry.ts';
import { CrashScreen } from './CrashScreen.tsx';

type State = { hasFailed: boolean; eventId?: string };

/** An error that escapes a screen never leaves a blank window. */
export class AppErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { hasFailed: false };

  static getDerivedStateFromError = (): State => ({ hasFailed: true });

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    this.setState({ eventId: captureError(error, { componentStack }) });
  }

  override render() {
    const { hasFailed, eventId } = this.state;
    if (!hasFailed) return this.props.children;
    return (
      <CrashScreen
        eventId={eventId}
        resetError={() => this.setState({ hasFailed: false, eventId: undefined })}
      />
    );
  }
}
