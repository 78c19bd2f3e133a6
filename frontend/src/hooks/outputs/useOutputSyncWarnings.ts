/*
 * Watches the store's set of dead outputs and turns its changes into notices. A role that joins
 * the set raises a sticky error; one that leaves it has that error replaced or dismissed. All
 * notices about a role share one id, which ties these steps together.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { useEffect } from 'react';
import { notify } from '@/stores/notifications/notify';
import { isCableRole, RESTART_SCREEN_ADVICE, roleLabel } from '@/stores/screens/screenRoles';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('OutputSync');

/**
 * The error, the success that follows it and the dismissal must all use this id, or the sticky
 * error would stay up.
 */
const noticeIdOf = (role: OutputRole) => `output-not-responding-${role}`;

function announceStalled(role: OutputRole): void {
  logger.error(`Output ${role} is not responding. Check connection or restart output window.`);
  notify.error(`${roleLabel(role)} is not responding`, {
    id: noticeIdOf(role),
    sticky: true,
    critical: true,
    description: isCableRole(role)
      ? `Check the cable. If it stays stuck, ${RESTART_SCREEN_ADVICE}`
      : 'Turn the screen off and on again in Settings, under Displays.',
  });
}

function announceBack(role: OutputRole): void {
  logger.debug(`Output ${role} reconnected`);
  notify.success(`${roleLabel(role)} is back`, { id: noticeIdOf(role), critical: true });
}

/** Tells the operator when the barrier gave up on an output, and when that output paints again. */
export function useOutputSyncWarnings(): void {
  useEffect(
    () =>
      useUnifiedStore.subscribe(
        (state) => state.outputs.deadOutputs,
        (deadOutputs, before) => {
          const { registeredLocalOutputs } = useUnifiedStore.getState().outputs;

          // With the set going from {A} to {B}, B is announced as stalled here and A is handled
          // below. Roles in both sets raise nothing new.
          for (const role of deadOutputs.difference(before)) announceStalled(role);
          for (const role of before.difference(deadOutputs)) {
            // A role may also leave the set while it isn't registered. Nothing came back then, so
            // its notice just goes away.
            if (registeredLocalOutputs.has(role)) announceBack(role);
            else notify.dismiss(noticeIdOf(role));
          }
        },
      ),
    [],
  );
}
