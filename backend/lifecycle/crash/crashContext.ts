import { type ContainedNoticeKind, lifecycleChannels } from '@shared/bridge/app';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import type { IPCRegistry } from '../../ipc/IPCRegistry';
import { pushTo } from '../../ipc/pushTo';
import { fileLogger } from '../../utils/fileLogger';

/** What the crash policy asks of the program. Every answer holds from the first moment of the process. */
export interface CrashContext {
  shell: Shell;
  registry: IPCRegistry;
  getMainWindow(): ShellWindow | null;
  isPresenting(): boolean;
  isQuitting(): boolean;
  saveBeforeFatalExit(): void;
  sendContainedNotice(kind: ContainedNoticeKind): void;
}

/** The last line of defence must not throw: a failure is logged, and the answer is false. */
export function attempt(failureMessage: string, action: () => void): boolean {
  try {
    action();
    return true;
  } catch (error) {
    fileLogger.error(failureMessage, error);
    return false;
  }
}

/** Tells the operator that the program carried on after a fault, once for each kind. */
export function createContainedNotices(getMainWindow: () => ShellWindow | null) {
  const sent = new Set<ContainedNoticeKind>();

  return (kind: ContainedNoticeKind): void => {
    if (sent.has(kind)) return;

    sent.add(kind);
    attempt('Could not tell the control window about the problem', () => {
      pushTo(getMainWindow(), lifecycleChannels.onMainProcessErrorContained, { kind });
    });
  };
}
