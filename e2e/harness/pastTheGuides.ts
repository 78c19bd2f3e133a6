import { CHURCHES } from '@devcloud/churches';
import {
  CURRENT_TOS_VERSION,
  MIC_DISCLOSURE_VERSION,
  RECORDING_CONSENT_PROMPT_VERSION,
} from '@/utils/guides/consentTexts';

const LATER_THAN_ANY = '9999';

const answeredRecording = { choice: 'dont_keep', promptedVersion: RECORDING_CONSENT_PROMPT_VERSION };

/** What the page's store holds for somebody who has seen and answered every guide that opens by itself. */
export const PAST_THE_GUIDES = {
  version: 0,
  state: {
    settings: {
      hints: { dismissed: { 'guide.welcome': 1 } },
      guides: { lastWhatsNewVersion: LATER_THAN_ANY },
      legal: { acceptedTosVersion: CURRENT_TOS_VERSION },
      telemetryConsent: { state: 'opted-out' },
      micDisclosure: { acceptedVersion: MIC_DISCLOSURE_VERSION },
      recordingConsent: Object.fromEntries(
        Object.values(CHURCHES).map(({ teamId }) => [teamId, answeredRecording]),
      ),
    },
  },
};
