/*
 * Judges by the path of the executable whether macOS runs the program from a place where it cannot
 * be replaced, and if so tells both logs and the operator. The path is matched against an ordered
 * table whose hit supplies the reason. That one text goes into the log lines and into a sentence
 * of the dialog, so it must read well after "the app is".
 */
import { errorFields } from '@shared/utils/errorName';
import type { ShellDialogs } from '@shell/dialogs';
import { logger } from '../../utils/logger';
import { writeUpdateLog } from '../../utils/updateLog';

/** The places where macOS runs a program that cannot be replaced. */
const READ_ONLY_LOCATIONS: [RegExp, string][] = [
  [
    /\/AppTranslocation\//,
    'running from a temporary read-only location (opened directly from the disk image)',
  ],
  [
    /\/private\/var\/folders\/.*\/d\/Wrapper\//,
    'running from a temporary read-only location (quarantined copy)',
  ],
  [/^\/Volumes\//, 'running from a mounted disk image instead of the Applications folder'],
];

export function describeUpdateBlockingLocation(execPath: string, platform: string): string | undefined {
  if (platform !== 'darwin') return undefined;
  // The first match wins: `/Volumes/Orvane/AppTranslocation/1/Orvane` fits two patterns and gets
  // the text of the translocation one, because that stands before `/Volumes/`.
  return READ_ONLY_LOCATIONS.find(([pattern]) => pattern.test(execPath))?.[1];
}

export function warnIfUpdatesCannotLand(dialogs: ShellDialogs, execPath: string): void {
  const reason = describeUpdateBlockingLocation(execPath, process.platform);
  if (!reason) return;

  logger.warn(`[AutoUpdate] Updates cannot install — ${reason}`);
  writeUpdateLog('error', `Updates CANNOT install: ${reason}. execPath=${execPath}`);

  // Not awaited, so the launch goes on while the box is open. The catch keeps a box that fails
  // from becoming an unhandled rejection.
  dialogs
    .showMessageBox(null, {
      type: 'warning',
      title: 'Move Orvane to your Applications folder',
      message: 'Orvane can’t update itself where it is right now.',
      detail:
        `It looks like the app is ${reason}.\n\n` +
        'To fix it: quit Orvane, drag it into your Applications folder, and open it from there. ' +
        'Until then it will keep working, but it will not receive updates.',
      buttons: ['OK'],
    })
    .catch((error: unknown) =>
      logger.warn('Could not show the install location warning', errorFields(error)),
    );
}
