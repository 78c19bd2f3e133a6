/*
 * Keeps one banner in step with the outputs that have stopped drawing. The mark functions and the
 * flag for all screens change the shared state, and `refreshBanner` then derives the banner from
 * it anew, so the order of failures does not matter.
 */
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { notify } from '@/stores/notifications/notify';
import { joinRoleLabels } from '@/stores/screens/screenRoles';

const BANNER_ID = 'screens-stopped';

/** The outputs whose content failed and has not drawn since, and whether each will try again by itself. */
const stopped = new Map<OutputRole, { retrying: boolean }>();
let haveAllStopped = false;

export function markScreenStopped(role: OutputRole, retrying: boolean): void {
  stopped.set(role, { retrying });
  refreshBanner();
}

export function markScreenDrawing(role: OutputRole): void {
  // An output that draws as usual was not in the map, so the banner is left alone.
  if (stopped.delete(role)) refreshBanner();
}

/** For a failure of the host of all output windows. */
export function setAllScreensStopped(areStopped: boolean): void {
  haveAllStopped = areStopped;
  refreshBanner();
}

function adviceFor(roles: OutputRole[]): string {
  const them = roles.length === 1 ? 'it' : 'them';

  // One output that will not retry decides the advice for all of them.
  return roles.every((role) => stopped.get(role)?.retrying)
    ? `Orvane will try ${them} again on the next slide.`
    : `Turn ${them} off and on again in Settings, under Displays.`;
}

function refreshBanner(): void {
  const roles = OUTPUT_ROLES.filter((role) => stopped.has(role));

  // The failure of all screens hides the single ones, which show again if they are still marked
  // once it is lifted.
  if (haveAllStopped) {
    notify.banner(BANNER_ID, 'Your screens stopped showing slides', {
      critical: true,
      description:
        'Turn a screen off and on again in Settings, under Displays, to bring them back. If that does not work, quit Orvane and open it again.',
    });
  } else if (roles.length > 0) {
    notify.banner(BANNER_ID, `${joinRoleLabels(roles)} stopped showing slides`, {
      critical: true,
      description: adviceFor(roles),
    });
  } else {
    notify.dismissBanner(BANNER_ID);
  }
}
