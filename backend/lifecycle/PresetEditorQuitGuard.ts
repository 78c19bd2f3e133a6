import { lifecycleChannels } from '@shared/bridge/app';
import { errorFields } from '@shared/utils/errorName';
import type { ShellWindow } from '@shell/windows';
import { handle, MAIN_WINDOW_ONLY } from '../ipc/handlerEntry';
import type { IPCRegistry } from '../ipc/IPCRegistry';
import { pushTo } from '../ipc/pushTo';
import { createLogger } from '../utils/logger';

const ANSWER_TIMEOUT_MS = 60_000;

const log = createLogger('AppLifecycle');

/** Lets a design editor with unsaved changes ask its own question, in the page, before a quit loses them. */
export class PresetEditorQuitGuard {
  private isDirty = false;
  private answer: ((proceed: boolean) => void) | undefined;

  constructor(
    private readonly window: ShellWindow,
    registry: IPCRegistry,
  ) {
    const setDirty = (_event: unknown, isDirty: boolean) => {
      this.isDirty = isDirty;
    };
    const takeAnswer = (_event: unknown, proceed: boolean) => this.answer?.(proceed);

    registry.bind(handle(lifecycleChannels.notifyPresetEditorDirty, setDirty, MAIN_WINDOW_ONLY));
    registry.bind(handle(lifecycleChannels.respondQuitEditorGuard, takeAnswer, MAIN_WINDOW_ONLY));

    window.webContents.on('render-process-gone', () => this.forgetEditor());
    window.webContents.on('did-navigate', () => this.forgetEditor());
    window.on('closed', () => this.forgetEditor());
  }

  /** Whether the quit may go on. Silence means no: edits are never lost behind the back of an operator who is thinking. */
  async confirmQuit(): Promise<boolean> {
    if (!this.isDirty || !this.ask()) return true;

    const { promise, resolve } = Promise.withResolvers<boolean>();
    const deadline = setTimeout(() => {
      log.warn('Preset editor guard-check timed out after 60s — cancelling the quit');
      resolve(false);
    }, ANSWER_TIMEOUT_MS);

    this.answer = resolve;
    return promise.finally(() => clearTimeout(deadline));
  }

  /** A question that cannot be put must not leave the quit waiting for good. */
  private ask(): boolean {
    try {
      return pushTo(this.window, lifecycleChannels.onQuitEditorGuardCheck);
    } catch (error) {
      log.warn('Failed to send quit-editor-guard-check to renderer:', errorFields(error));
      return false;
    }
  }

  /** The editor went with its page, so there is nothing left to lose and nobody left to ask. */
  private forgetEditor(): void {
    this.isDirty = false;
    this.answer?.(true);
  }
}
