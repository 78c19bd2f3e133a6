import { useUnifiedStore } from '../unifiedStore';
import type { GuideRequest } from './guideRequests';

/** The teams whose question was put off with "Decide later". It comes back with the next start. */
const recordingConsentDeferredTeams = new Set<string>();

export function deferRecordingQuestion(teamId: string, version: string): void {
  useUnifiedStore.getState().settings.deferRecordingConsent(teamId, version);
  recordingConsentDeferredTeams.add(teamId);
}

function isRecordingConsentNeeded(teamId: string, version: string): boolean {
  const answer = useUnifiedStore.getState().settings.recordingConsent[teamId];
  const isAnswered = answer?.promptedVersion === version && answer.choice !== null;
  return !isAnswered && !recordingConsentDeferredTeams.has(teamId);
}

/** Below 0 when `a` is the older one. What follows the digits of a part, as in "3-beta", does not count. */
export function compareDottedVersions(a: string, b: string): number {
  const parts = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0);
  const [left, right] = [parts(a), parts(b)];

  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

/** Whether the operator has seen or answered this already. */
export function isGuideDone(request: GuideRequest): boolean {
  const { settings } = useUnifiedStore.getState();

  switch (request.kind) {
    case 'legal':
      return settings.legal.acceptedTosVersion === request.tosVersion;
    case 'consent':
      return settings.telemetryConsent.state !== 'pending';
    case 'mic-disclosure':
      return settings.micDisclosure.acceptedVersion === request.version;
    case 'recording-consent':
      return !isRecordingConsentNeeded(request.teamId, request.version);
    case 'whats-new': {
      const { lastWhatsNewVersion } = settings.guides;
      return lastWhatsNewVersion !== null && compareDottedVersions(request.version, lastWhatsNewVersion) <= 0;
    }
    case 'tour':
      return request.id in settings.tours.completed || (settings.tours.dismissed[request.id] ?? 0) > 0;
    case 'welcome':
    case 'hint':
      return request.id in settings.hints.dismissed;
    case 'workflow':
      return false;
  }
}

/** Marked as it opens, so that a guide counts as shown even if the program ends in the middle of it. */
export function markGuideStarted(request: GuideRequest): void {
  const { settings } = useUnifiedStore.getState();

  switch (request.kind) {
    case 'welcome':
      if (!isGuideDone(request)) settings.dismissHint(request.id);
      if (request.appVersion !== null) settings.setLastWhatsNewVersion(request.appVersion);
      return;
    case 'whats-new':
      settings.setLastWhatsNewVersion(request.version);
      return;
    case 'tour':
      if (!isGuideDone(request)) settings.incrementTourDismissed(request.id);
      return;
    case 'hint':
      if (!isGuideDone(request)) settings.dismissHint(request.id);
  }
}
