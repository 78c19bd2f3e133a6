/*
 * Shows a native notification unless the system lacks them or a window of the program has focus,
 * and reports the outcome as a value instead of an exception.
 */
import { errorName } from '@shared/utils/errorName';
import type { Shell } from '@shell/shell';
import type { NotificationOptions } from '@shell/system';
import { createLogger } from './logger';

const log = createLogger('OsNotify');

type OsNotifyResult = { shown: true } | { shown: false; reason: 'unsupported' | 'app-focused' | 'error' };

/** A native notification, for moments when the page's own cannot be seen. Never throws. */
export function osNotify(
  shell: Shell,
  { force = false, ...options }: NotificationOptions & { force?: boolean },
): OsNotifyResult {
  try {
    if (!shell.desktop.supportsNotifications()) return { shown: false, reason: 'unsupported' };
    // `force` skips the focus test alone; a system without notifications still answers
    // 'unsupported'.
    if (!force && isAppFocused(shell)) return { shown: false, reason: 'app-focused' };

    shell.desktop.showNotification(options);
    log.info('OS notification shown');
    return { shown: true };
  } catch (error) {
    log.warn('OS notification failed to show', { error: errorName(error) });
    return { shown: false, reason: 'error' };
  }
}

function isAppFocused(shell: Shell): boolean {
  // A destroyed window is passed over before its focus is asked for.
  return shell.windows.getAll().some((window) => !window.isDestroyed() && window.isFocused());
}
