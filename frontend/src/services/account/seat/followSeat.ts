import { confirmModeSchema, seatTransitionsSchema } from '@cloud/seats';
import { isRecord } from '@shared/utils/isRecord';
import type { CloudFields } from '@/services/cloud/CloudDb';
import { followDocument } from '@/services/cloud/followDocument';
import { takeSeatTransitions } from '@/services/live/changeTransitions';
import { transitionChoiceOf, useTransitionsStore } from '@/stores/live/transitionsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { type SeatHold, setAutopilotConfirmMode, setSeatTransitions } from './seatApi';
import { syncSeatSettings } from './settings/syncSeatSettings';

const DEFAULT_CONFIRM_MODE = 'confirm-uncertain';

const logger = createRendererLogger('SeatListener');

/** Has this computer work as its seat does. What the seat has no value for, it gets from this computer, once. */
export function followSeat({ teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>) {
  const settings = syncSeatSettings(seatId);
  const seeded = new Set<string>();

  function seedOnce(label: string, save: () => Promise<void>): void {
    if (seeded.has(label)) return;

    seeded.add(label);
    save().catch((error) => reportLabelledError(`useCompanionSync.${label}`, error));
  }

  function takeConfirmMode(stored: unknown): void {
    const { success, data } = confirmModeSchema.safeParse({ confirmMode: stored });
    const autoPresentMode = success ? data.confirmMode : DEFAULT_CONFIRM_MODE;
    logger.debug(`Seat confirm mode: ${autoPresentMode} (set=${success})`);

    useUnifiedStore.getState().settings.updateAISettings({ autoPresentMode });
    if (!success) seedOnce('adoptConfirmMode', () => setAutopilotConfirmMode(seatId, autoPresentMode));
  }

  function takeTransitions(stored: unknown): void {
    const { success, data } = seatTransitionsSchema.safeParse(stored);
    logger.debug(`Seat transitions: set=${success}`);

    if (success) takeSeatTransitions({ ...data, transitionsLinked: data.linked });
    else
      seedOnce('adoptTransitions', () =>
        setSeatTransitions(seatId, transitionChoiceOf(useTransitionsStore.getState())),
      );
  }

  function take({ autopilotConfirmMode, transitions, seatSettings }: CloudFields): void {
    takeConfirmMode(autopilotConfirmMode);
    takeTransitions(transitions);
    settings.receive(isRecord(seatSettings) ? seatSettings.values : undefined);
  }

  const following = followDocument({
    name: 'seat',
    path: `teams/${teamId}/seats/${seatId}`,
    errorLabel: 'SeatListener.onSnapshot',
    withCacheChanges: true,
    onDocument({ data, fromCache }) {
      // This computer's own copy may be older than what another one has chosen for the seat since.
      if (fromCache) return;

      if (data) take(data);
      else logger.warn(`Seat document ${teamId}/${seatId} does not exist`);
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
