import { createRendererLogger } from './logger';

const logger = createRendererLogger('Errors');

function reasonOf(error: unknown): string {
  if (error instanceof Error) return error.message;
  return typeof error === 'string' ? error : 'Unknown error';
}

/** Records a handled failure under a dotted label such as "VideoControllerPill.play". Never throws. */
export function reportLabelledError(label: string, error: unknown, context?: unknown): void {
  logger.error(`${label}: ${reasonOf(error)}`, error, context);
}

/** Records a failure on the way from a slide to the screens. Never throws. */
export function reportPipelineError(message: string, error: unknown, context?: unknown): void {
  logger.error(`Present pipeline: ${message}`, error, context);
}
