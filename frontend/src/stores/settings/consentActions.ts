/*
 * Records the user's decisions on telemetry, terms, the microphone disclosure and recording in the
 * settings, each with its time. Acceptances of the terms and the disclosure are also passed on
 * through sendLegalAcceptance, after the local patch.
 */
import type { TelemetryConsent } from '@shared/telemetry/envelope';
import { sendLegalAcceptance } from '../account/sendLegalAcceptance';
import type { PatchSlice } from '../slicePatcher';
import type { RecordingChoice, Settings } from './settings';

export function createConsentActions(patch: PatchSlice<Settings>) {
  // A new entry replaces the whole earlier one under its key; other keys are kept.
  const setRecordingConsent = (key: string, entry: Settings['recordingConsent'][string]) =>
    patch(({ recordingConsent }) => ({ recordingConsent: { ...recordingConsent, [key]: entry } }));

  return {
    setTelemetryConsent: (state: TelemetryConsent) =>
      patch({ telemetryConsent: { state, decidedAt: Date.now() } }),

    acceptTerms(version: string, appVersion: string | null) {
      // Read once, so that the stored and the sent record carry the same moment.
      const acceptedAt = new Date().toISOString();
      patch({ legal: { acceptedTosVersion: version, acceptedAt, acceptedAppVersion: appVersion } });
      sendLegalAcceptance({ doc: 'tos', version, acceptedAt });
    },

    acceptMicDisclosure(version: string) {
      const acceptedAt = new Date().toISOString();
      patch({ micDisclosure: { acceptedVersion: version, acceptedAt } });
      sendLegalAcceptance({ doc: 'mic-disclosure', version, acceptedAt });
    },

    recordRecordingConsentChoice: (key: string, choice: RecordingChoice, promptedVersion: string) =>
      setRecordingConsent(key, { choice, promptedVersion, decidedAt: new Date().toISOString() }),

    // A null choice with a null time means asked but not decided. It also overwrites an earlier
    // choice under the same key.
    deferRecordingConsent: (key: string, promptedVersion: string) =>
      setRecordingConsent(key, { choice: null, promptedVersion, decidedAt: null }),
  };
}
