import { errorFields } from '@shared/utils/errorName';
import type { Emits } from '@shell/events';
import type { PowerEvents } from '@shell/system';
import { createLogger } from '../../utils/logger';
import { onSystemWake } from '../../utils/onSystemWake';
import { refreshIdTokenNow } from './idTokenBridge';

const log = createLogger('WakeResync');

/**
 * A page's timers sleep with the computer and may be held back for hours, so that its token has run out. A wake
 * renews the token, and only then runs every sync engine.
 */
export function registerWakeResync(
  power: Emits<PowerEvents>,
  syncNowAll: () => void,
  refresh: () => Promise<unknown> = refreshIdTokenNow,
): void {
  async function resync(): Promise<void> {
    try {
      await refresh();
    } catch (error) {
      log.warn('Wake refresh failed', errorFields(error));
    }
    // An old token still does better than waiting for the next round.
    syncNowAll();
  }

  onSystemWake(power, () => void resync(), { events: ['resume', 'unlock-screen'] });
}
