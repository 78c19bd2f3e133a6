/*
 * Catches what its children throw while rendering, then decides by the error's class: a
 * RenderError leaves the place empty, and anything else is thrown again for the next boundary
 * above. Nothing here resets the state, so only a new key draws children again.
 */
import { RenderError } from '@shared/presets/renderError';
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('RenderErrorBoundary');

interface Props {
  portalName: string;
  children: ReactNode;
}

interface State {
  /**
   * The wrapper lets a thrown null or undefined count as a failure too.
   */
  failure: { error: unknown } | null;
}

/** Leaves one frame empty when its design cannot be drawn. Any other failure goes on to the output's boundary. */
export class RenderErrorBoundary extends Component<Props, State> {
  override state: State = { failure: null };

  static getDerivedStateFromError(error: unknown): State {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    logger.error('Render error caught by boundary', error, {
      portalName: this.props.portalName,
      componentStack,
    });
  }

  override render(): ReactNode {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    if (failure.error instanceof RenderError) return null;

    throw failure.error;
  }
}
