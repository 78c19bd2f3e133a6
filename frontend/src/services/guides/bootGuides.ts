/*
 * Decides which cards a start of the app shows, and queues them: first the questions of the
 * services that are set up, then one last card, which is the welcome or, once that is done, a note
 * on what is new. The version and the last card are awaited before the store is touched, so the
 * queue is filled in one go.
 */
import { isPresentingLive } from '@/services/live/isPresentingLive';
import { getAppVersion } from '@/services/updates/appVersion';
import { isGuideDone } from '@/stores/guides/guideMarks';
import type { GuideRequest } from '@/stores/guides/guideRequests';
import { useGuideStore } from '@/stores/guides/guideStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { CURRENT_TOS_VERSION } from '@/utils/guides/consentTexts';
import { areUsageReportsOn } from '@/utils/telemetry/areUsageReportsOn';
import { shouldOfferScreenCheck } from './screenCheck';
import { pickWhatsNewEntry, WHATS_NEW_ENTRIES } from './whatsNew';

/** The questions that a service asks. Where it is not set up, there is nothing to agree to. */
function consentGuides(appVersion: string | null): GuideRequest[] {
  const { websiteUrl } = window.appAPI.cloudSettings ?? {};

  return [
    ...(websiteUrl
      ? [{ kind: 'legal', id: 'guide.legal', tosVersion: CURRENT_TOS_VERSION, appVersion } as const]
      : []),
    ...(areUsageReportsOn() ? [{ kind: 'consent', id: 'guide.consent' } as const] : []),
  ];
}

const welcome = (appVersion: string | null, offerScreenStep: boolean) =>
  ({ kind: 'welcome', id: 'guide.welcome', appVersion, offerScreenStep }) as const;

/** Whether a card is still to come with the start. */
export function isBootGuidePending(): boolean {
  // News does not count here: only the questions and the welcome can make the answer true.
  return [...consentGuides(null), welcome(null, false)].some((guide) => !isGuideDone(guide));
}

async function welcomeOrNews(appVersion: string | null): Promise<GuideRequest | null> {
  if (!isGuideDone(welcome(appVersion, false))) {
    const { displays, refreshDisplays } = useDisplaysStore.getState();
    if (displays.length === 0) await refreshDisplays();

    // Reads the store a second time, because the state taken above still holds the empty list from
    // before the refresh.
    const screens = useDisplaysStore.getState();
    return welcome(appVersion, shouldOfferScreenCheck({ ...screens, isPresenting: isPresentingLive() }));
  }

  const { lastWhatsNewVersion } = useUnifiedStore.getState().settings.guides;
  // Without a known version there is no news, since nothing tells which notes fit this app.
  const entry = appVersion && pickWhatsNewEntry(appVersion, lastWhatsNewVersion, WHATS_NEW_ENTRIES);
  return entry ? { kind: 'whats-new', id: `guide.whats-new.${entry.version}`, ...entry } : null;
}

/** Queues what a start has to ask and tell, and has the guides begin. */
export async function enqueueBootGuides(signal: AbortSignal): Promise<void> {
  const appVersion = await getAppVersion();
  const last = await welcomeOrNews(appVersion);
  // Stands after the last await. From here on nothing waits, so a stopped start queues either all
  // of its cards or none.
  if (signal.aborted) return;

  const { enqueue, setAppReady } = useGuideStore.getState();
  for (const guide of [...consentGuides(appVersion), ...(last ? [last] : [])]) enqueue(guide, { boot: true });
  // Comes after the queue is filled, so that the guides begin with the boot cards already in
  // place.
  setAppReady();
}
