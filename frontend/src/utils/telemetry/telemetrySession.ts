import { makeTelemetrySessionId } from '@shared/telemetry/envelope';

/** Names this run of the page, in its usage events and in a problem report. */
export const TELEMETRY_SESSION_ID = makeTelemetrySessionId();
