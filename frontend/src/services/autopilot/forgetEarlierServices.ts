import { isHeardOutdated } from '@shared/serviceLedger/retention';
import { onShowChange } from '@/services/live/show';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { serviceLedger } from './ServiceLedgerClient';

/** Has each service begin without the ticks and heard verses of an earlier one, also where the program is never quit. */
export function forgetEarlierServices(): () => void {
  return onShowChange((isUnderWay) => {
    if (!isUnderWay) return;
    serviceLedger.dropOutdated();
    useHeardVersesStore.setState(({ history }) => ({
      history: history.filter(({ timestamp }) => !isHeardOutdated(timestamp)),
    }));
  });
}
