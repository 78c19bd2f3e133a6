import { createRendererLogger } from '@/utils/logger';

interface TelemetryEvent {
  /** An area and an action joined by dots, such as "slide.added". */
  kind: string;
  v: number;
  props: object;
}

const logger = createRendererLogger('Telemetry');

/** Offers one usage event. Nothing uploads events yet, so none leaves the page. Never throws. */
export function emitTelemetry(event: TelemetryEvent): void {
  logger.debug(event.kind, event.props);
}
