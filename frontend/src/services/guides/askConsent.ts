import { hasTeamPermission } from '@/services/account/permissions';
import { openUnasked } from '@/services/live/deferWhileLive';
import { useAccountStore } from '@/stores/account/accountStore';
import { isGuideDone } from '@/stores/guides/guideMarks';
import { useGuideStore } from '@/stores/guides/guideStore';
import { MIC_DISCLOSURE_VERSION, RECORDING_CONSENT_PROMPT_VERSION } from '@/utils/guides/consentTexts';
import { guideController } from './guideController';

const MIC_DISCLOSURE = {
  kind: 'mic-disclosure',
  id: 'guide.mic-disclosure',
  version: MIC_DISCLOSURE_VERSION,
} as const;

function whenGone(guideId: string): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      const { active, queue } = useGuideStore.getState();
      if ([active, ...queue].some((guide) => guide?.id === guideId)) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = useGuideStore.subscribe(check);
    check();
  });
}

/** Says what listening does, unless the operator knows, and answers whether the microphone may be turned on. */
export async function confirmMicDisclosure(): Promise<boolean> {
  guideController.showCard(MIC_DISCLOSURE);
  await whenGone(MIC_DISCLOSURE.id);
  return isGuideDone(MIC_DISCLOSURE);
}

/**
 * Asks whoever may decide it for the church whether the sound of its services may be kept. Nobody has to answer before the
 * service, which begins with the microphone.
 */
export function offerRecordingConsent(): void {
  openUnasked(askRecordingConsent);
}

function askRecordingConsent(): void {
  const account = useAccountStore.getState();
  const teamId = account.currentTeam?.id;
  if (!teamId || !hasTeamPermission(account, 'team.recording')) return;

  guideController.showCard({
    kind: 'recording-consent',
    id: `guide.recording-consent.${teamId}`,
    teamId,
    version: RECORDING_CONSENT_PROMPT_VERSION,
  });
}
