import type { OutputRole } from '@shared/frames/outputRole';
import { useEffect } from 'react';
import type { OutputsSlice } from '@/stores/live/outputsSlice';
import { notify } from '@/stores/notifications/notify';
import { isCableRole, RESTART_SCREEN_ADVICE, roleLabel } from '@/stores/screens/screenRoles';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('OutputSync');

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
  useEffect(() => {
    const announced = new Set<OutputRole>();

    function review({ readyOutputs, registeredLocalOutputs }: OutputsSlice) {
      for (const role of announced) {
        // Every cycle clears the dead outputs, so only a ready signal shows that one works again.
        if (readyOutputs.has(role)) announceBack(role);
        else if (!registeredLocalOutputs.has(role)) notify.dismiss(noticeIdOf(role));
        else continue;

        announced.delete(role);
      }
    }

    function announceNewlyDead(deadOutputs: ReadonlySet<OutputRole>) {
      for (const role of deadOutputs) {
        if (!announced.has(role)) announceStalled(role);
        announced.add(role);
      }
    }

    return useUnifiedStore.subscribe(
      (state) => state.outputs,
      (outputs, before) => {
        review(outputs);
        if (outputs.deadOutputs.size > before.deadOutputs.size) {
          announceNewlyDead(outputs.deadOutputs);
        }
      },
    );
  }, []);
}
