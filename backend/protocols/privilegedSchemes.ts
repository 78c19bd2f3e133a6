/*
 * Declares the `app` and `media` schemes to the shell with shared privileges; `media` is
 * additionally exempt from the content security policy.
 */
import { errorMessage } from '@shared/utils/errorName';
import type { ShellSchemes } from '@shell/schemes';
import { logger } from '../utils/logger';

const privileges = { standard: true, secure: true, supportFetchAPI: true, corsEnabled: true, stream: true };

/** Must run before the shell is ready. */
export function registerPrivilegedSchemes(schemes: ShellSchemes): void {
  try {
    schemes.registerPrivileged([
      { scheme: 'app', privileges },
      { scheme: 'media', privileges: { ...privileges, bypassCSP: true } },
    ]);
  } catch (error) {
    // A failed registration is only logged, so the start goes on.
    logger.warn('Protocol scheme registration skipped (may be already registered):', errorMessage(error));
  }
}
