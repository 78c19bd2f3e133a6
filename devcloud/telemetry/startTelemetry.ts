/*
 * Collects events in a map by their id and returns a function that lists them, all or of one name.
 */
import { TELEMETRY_PATH, type TelemetryEvent, telemetryBatchSchema } from '@cloud/telemetry';
import type { ServiceFrame } from '../frame/ServiceFrame';

/** Takes in usage events, each once. */
export function startTelemetry(cloud: ServiceFrame) {
  const events = new Map<string, TelemetryEvent>();

  cloud.route(`POST ${TELEMETRY_PATH}`, (request) => {
    // A resent event replaces its earlier entry but keeps that entry's place in the order.
    for (const event of request.read(telemetryBatchSchema).events) events.set(event.event_id, event);
    return {};
  });

  return {
    /** In the order of their arrival. */
    events: (kind?: string) =>
      [...events.values()].filter(({ event_name }) => kind === undefined || event_name === kind),
  };
}
