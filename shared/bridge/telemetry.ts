import { z } from 'zod';
import { CONSENT_STATES, type TelemetryEnvelope } from '../telemetry/envelope';
import { invoke } from './contract';

/** The random id under which this installation reports. */
export const installIdentityChannels = {
  getInstallId: invoke('identity:get-install-id').returns<string>(),
  resetInstallId: invoke('identity:reset-install-id').returns<string>(),
};

export const telemetryChannels = {
  /** Has the events sent when there is a network, now or in a later run. One that is malformed costs only itself. */
  enqueue: invoke(
    'telemetry:enqueue',
    z.custom<TelemetryEnvelope[]>(Array.isArray, 'Expected a list of events'),
  ).returns(),
  /** How many events wait. */
  size: invoke('telemetry:size').returns<number>(),
  drainNow: invoke('telemetry:drain-now').returns(),
  /** Answers how many events were deleted. */
  purgeQueue: invoke('telemetry:purge-queue').returns<number>(),
  /** The page's setting decides. It is told at every start and at every change. */
  setConsent: invoke('telemetry:set-consent', z.enum(CONSENT_STATES)).returns(),
  /** Whether the main process sends crash reports in this run. */
  sentryActive: invoke('telemetry:sentry-active').returns<boolean>(),
};
