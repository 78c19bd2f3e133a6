import { confirmModeSchema } from '@cloud/seats';
import { followDocument } from '@/services/cloud/followDocument';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { type SeatHold, setAutopilotConfirmMode } from './seatApi';
import { syncSeatSettings } from './settings/syncSeatSettings';

const DEFAULT_CONFIRM_MODE = 'confirm-uncertain';

const logger = createRendererLogger('SeatListener');

/** Has this computer work as its seat does. What the seat has no value for, it gets from this computer, once. */
export function followSeat({ teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>) {
  const settings = syncSeatSettings(seatId);
  let hasGivenConfirmMode = false;

  function takeConfirmMode(stored: unknown): void {
    const { success, data } = confirmModeSchema.safeParse({ confirmMode: stored });
    const autoPresentMode = success ? data.confirmMode : DEFAULT_CONFIRM_MODE;
    logger.debug(`Seat confirm mode: ${autoPresentMode} (set=${success})`);

    useUnifiedStore.getState().settings.updateAISettings({ autoPresentMode });
    if (success || hasGivenConfirmMode) return;

    hasGivenConfirmMode = true;
    setAutopilotConfirmMode(seatId, autoPresentMode).catch((error) =>
      reportLabelledError('useCompanionSync.adoptConfirmMode', error),
    );
  }

  const following = followDocument({
    name: 'seat',
    path: `teams/${teamId}/seats/${seatId}`,
    errorLabel: 'SeatListener.onSnapshot',
    withCacheChanges: true,
    onDocument({ data, fromCache }) {
      // This computer's own copy may be older than what another one has chosen for the seat since.
      if (fromCache) return;

      if (data) {
        takeConfirmMode(data.autopilotConfirmMode);
        settings.receive(data);
      } else {
        logger.warn(`Seat document ${teamId}/${seatId} does not exist`);
      }
    },
  });

  return {
    retry: settings.retry,
    stop(): void {
      following.stop();
      settings.stop();
    },
  };
}
