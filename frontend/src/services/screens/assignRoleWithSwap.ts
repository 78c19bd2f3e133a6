import type { OutputRole } from '@shared/frames/outputRole';
import { notify } from '@/stores/notifications/notify';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { type DisplayRecord, holderToRelieve, type OutputConfig } from '@/stores/screens/outputRecords';
import {
  defaultOutputName,
  keepCustomName,
  outputDisplayName,
  roleLabel,
} from '@/stores/screens/screenRoles';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ScreenAssignment');

/**
 * Gives a display a role. The screen that held it gets the one that this display had, and nothing if that was none.
 * Several screens that show it together keep it. Answers the output that has lost it. Screens are compared by display id, because two like screens share a fingerprint.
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

  /** An output keeps the name that the operator chose for its screen, whatever it shows. */
  function show(newRole: OutputRole, output: OutputConfig | undefined, on: DisplayRecord): void {
    const keptName = output && keepCustomName(output.customName, on.label, output.role);
    store.assignDisplay(on.id, newRole, keptName || defaultOutputName(newRole));
  }

  const holder = holderToRelieve(store.getOutputsByRole(role)) ?? null;
  const holderDisplay = holder && store.getDisplayForOutput(holder.id);
  if (holder && holderDisplay && bound) show(bound.role, holder, holderDisplay);
  else if (holder) store.removeOutput(holder.id);

  const givenName = name.trim();
  if (givenName) store.assignDisplay(displayId, role, givenName);
  else show(role, bound, display);

  if (holder && toastOnSwap) {
    const newRole = holderDisplay && bound ? `your ${roleLabel(bound.role).toLowerCase()}` : 'not in use';
    notify.success(`Switched ${roleLabel(role)} to ${givenName || display.label}`, {
      description: `${holderDisplay?.label ?? outputDisplayName(holder)} is now ${newRole}`,
      // It answers what the operator has just done.
      critical: true,
    });
  }
  logger.debug('Display assigned', { displayId, role, hasName: givenName !== '' });
  return holder;
}
