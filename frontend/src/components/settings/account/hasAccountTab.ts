import { areAccountsOn } from '@/stores/account/accountStore';
import { areUsageReportsOn } from '@/utils/telemetry/areUsageReportsOn';

/** Without a cloud there is no account to speak of, nor anything to keep private from it. */
export function hasAccountTab(): boolean {
  return areAccountsOn() || areUsageReportsOn();
}
