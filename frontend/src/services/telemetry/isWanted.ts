import type { RemoteConfig } from '@cloud/remoteConfig';
import type { TelemetryConsent } from '@shared/telemetry/envelope';

/** Too few or too telling to send only a sample of. */
const NEVER_SAMPLED = new Set([
  'app.launched',
  'app.unclean_shutdown_detected',
  'app.boot_timing',
  'verse.resolved',
  'slide.added',
  'slide.deleted',
  'slide.dwell',
  'slide.presented',
  'autopilot.alive_prompt_shown',
  'autopilot.alive_ack',
  'autopilot.inactivity_shutoff',
  'error.report',
  'perf.snapshot',
  'perf.degraded',
  'legal.tos_accepted',
  'autopilot.session_started',
  'setup.screen_check',
  'output.toggled',
  'guided_fix.action_run',
  'guided_fix.ended',
]);

/** Whether an event is kept, for now or for good. Before the operator has answered, it is kept on this computer. */
export function isWanted(
  kind: string,
  consent: TelemetryConsent,
  { disabledEvents, globalSampleRate }: RemoteConfig['telemetry'],
): boolean {
  if (consent === 'opted-out' || disabledEvents.includes(kind)) return false;
  return NEVER_SAMPLED.has(kind) || Math.random() < globalSampleRate;
}
