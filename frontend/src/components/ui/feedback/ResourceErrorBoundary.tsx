/*
 * Catches errors thrown while its children render and shows a fallback in their place. The error
 * is first stored in state, then logged and reported to the owner. The fallback stays until its
 * reset function is called or a reset key changes, after which the children are drawn again.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { createRendererLogger } from '@/utils/logger';
import { forgetFailedLoads } from './loadOnDemand';

const logger = createRendererLogger('ErrorBoundary');

interface CaughtError {
  message: string;
  stack?: string;
  timestamp: number;
}

interface Props {
  boundaryName?: string;
  fallback?: ReactNode | ((error: CaughtError, reset: () => void) => ReactNode);
  onError?(error: Error, info: ErrorInfo): void;
  /** A change in any of these draws the children afresh. */
  resetKeys?: readonly unknown[];
  children?: ReactNode;
}

interface State {
  error: CaughtError | null;
}

export class ResourceErrorBoundary extends Component<Props, State> {
  override state: State = { error: null };
  /**
   * Kept outside state because no drawing depends on it; it goes on counting across resets.
   */
  private errorCount = 0;

  static getDerivedStateFromError(thrown: unknown): State {
    // Any value can be thrown: the string 'x' becomes an Error with the message 'x'.
    const { message, stack } = thrown instanceof Error ? thrown : new Error(String(thrown));
    return { error: { message, stack, timestamp: Date.now() } };
  }

  override componentDidCatch(error: Error, info: ErrorInfo): void {
    const { boundaryName, onError } = this.props;
    const details = { componentStack: info.componentStack, errorCount: ++this.errorCount };
    logger.error(
      `Error caught in ResourceErrorBoundary${boundaryName ? ` [${boundaryName}]` : ''}`,
      error,
      details,
    );

    forgetFailedLoads();
    try {
      // An error escaping from here would pass to the next boundary up, so a failing callback is
      // only logged.
      onError?.(error, info);
    } catch (failure) {
      logger.error('Error in onError callback', failure);
    }
  }

  override componentDidUpdate(previous: Props, previousState: State): void {
    // Keys that changed in the very drawing that failed are the cause, not the cure.
    if (!this.state.error || !previousState.error) return;
    // Keys are compared by position and identity: a new array with the same values does nothing,
    // while ['a', 1] to ['a', 2] resets.
    if (this.props.resetKeys?.some((key, index) => !Object.is(key, previous.resetKeys?.[index])))
      this.reset();
  }

  /**
   * An arrow property keeps `this` bound, since the fallback receives the function on its own.
   */
  reset = (): void => {
    logger.info('Resetting error boundary', { errorCount: this.errorCount, name: this.props.boundaryName });
    this.setState({ error: null });
  };

  override render(): ReactNode {
    const { fallback, children } = this.props;
    if (!this.state.error) return children;
    return typeof fallback === 'function' ? fallback(this.state.error, this.reset) : fallback;
  }
}
