import { Component, type ErrorInfo, type ReactNode } from 'react';
import { captureError } from '../errorReports/rendererSentry.ts';
import { CrashScreen } from './CrashScreen.tsx';

type State = { failure: { error: unknown } | null; eventId?: string };

/** An error that escapes a screen never leaves a blank window. */
export class AppErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failure: null };

  static getDerivedStateFromError = (error: unknown): State => ({ failure: { error } });

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    this.setState({ eventId: captureError(error, { componentStack }) });
  }

  private readonly tryAgain = () => this.setState({ failure: null, eventId: undefined });

  override render() {
    const { failure, eventId } = this.state;
    return failure ? <CrashScreen eventId={eventId} resetError={this.tryAgain} /> : this.props.children;
  }
}
