import type { OutputRole } from '@shared/frames/outputRole';
import { notifySuccess } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { OutputConfig } from '@/stores/screens/outputRecords';
import {
  defaultOutputName,
  keepCustomName,
  outputDisplayName,
  roleLabel,
} from '@/stores/screens/screenRoles';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ScreenAssignment');

/**
 * Gives a display a role, taking it from the screen that held it, and answers that screen's output.
 * Screens are compared by display id, because two like screens share a fingerprint.
 */
export function assignRoleWithSwap(
  displayId: number,
  role: OutputRole,
  name = '',
  { toastOnSwap = true } = {},
): OutputConfig | null {
  const store = useDisplaysStore.getState();
  const display = store.displays.find(({ id }) => id === displayId);
  if (!display) {
    logger.warn('Display not found', { displayId });
    return null;
  }

  const [bound] = store.getOutputsOnDisplay(displayId);
  if (bound?.role === role) {
    logger.info('Display already assigned to this role');
    return null;
  }

  const givenName = name.trim();
  const [displaced = null] = store.getOutputsByRole(role);
  if (displaced) store.removeOutput(displaced.id);
  if (displaced && toastOnSwap) {
    notifySuccess(
      `Switched ${roleLabel(role)} to ${givenName || display.label}`,
      `${outputDisplayName(displaced)} set to "Don't use"`,
    );
  }

  const keptName = bound && keepCustomName(bound.customName, display.label, bound.role);
  store.assignDisplay(displayId, role, givenName || keptName || defaultOutputName(role));
  logger.debug('Display assigned', { displayId, role, hasName: givenName !== '' });
  return displaced;
}
