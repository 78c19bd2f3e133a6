import type { LegalAcceptance } from '@shared/bridge/account';
import { reportLabelledError } from '@/utils/errorReporting';

/** Has an acceptance copied into the account, now or whenever there is one. The settings' own record is what counts. */
export function sendLegalAcceptance(acceptance: LegalAcceptance): void {
  window.appAPI.legal
    .recordAcceptance(acceptance)
    .catch((error) => reportLabelledError('settings.recordAcceptance', error));
}
