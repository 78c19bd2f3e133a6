/*
 * Shows message boxes and file pickers as small browser windows, and turns what their page answers
 * into the results that callers expect. `ask` and `pick` each build a request for `show`, which
 * opens a window with a router of its own, hands the page its request when asked, and waits for
 * one answer. A picker's page also lists folders and tests choices through that router, so the
 * disk is read in this process. A window that is closed or whose page crashes counts as a
 * cancelled dialog.
 */
import { basename, dirname, join, resolve } from 'node:path';
import { z } from 'zod';
import { MessageRouter } from '../../common/MessageRouter';
import type { MessageBoxOptions, OpenDialogOptions, SaveDialogOptions, ShellDialogs } from '../../dialogs';
import type { ShellWindow } from '../../windows';
import type { ChromiumApp } from '../ChromiumApp';
import { DIALOG_PAGE_URL } from '../server/addresses';
import { ChromiumWindow } from '../windows/ChromiumWindow';
import { DIALOG_CHANNELS, type DialogRequest, type PickerRequest } from './dialogRequest';
import { choose, kindOf, listFolder } from './picking';

const SIZES = { question: { width: 500, height: 200 }, picker: { width: 760, height: 520 } };

/**
 * `openFile` wins over `openDirectory` when both are given. For folders `multiSelections` has no
 * effect: `openDirectory` with `multiSelections` still gives 'folder'.
 */
function modeOf({ properties = [] }: OpenDialogOptions): PickerRequest['mode'] {
  if (properties.includes('openDirectory') && !properties.includes('openFile')) return 'folder';
  return properties.includes('multiSelections') ? 'files' : 'file';
}

/** A browser lends its own dialogs to no other process, so these are small windows of ours. */
export function createDialogs(app: ChromiumApp): ShellDialogs {
  /** Answers what the dialog's page sent, or undefined when its window was closed. */
  function show(parent: ShellWindow | null, request: DialogRequest): Promise<unknown> {
    // A router for this window alone keeps the requests and answers of two open dialogs apart.
    const router = new MessageRouter();
    router.handle(DIALOG_CHANNELS.request, () => request);
    if (request.kind === 'picker') {
      router.handle(DIALOG_CHANNELS.list, (_, folder) => listFolder(String(folder), request));
      router.handle(DIALOG_CHANNELS.choose, (_, text, folder) =>
        choose(String(text), String(folder), request),
      );
    }

    const size = SIZES[request.kind];
    // The dialog is centred on its parent, or on the primary display without one. Over a parent at
    // x 100 that is 1000 wide, a question opens at 100 + (1000 - 500) / 2 = 350.
    const over = parent?.getBounds() ?? app.displays.getPrimaryDisplay().workArea;
    const window = new ChromiumWindow(
      {
        ...size,
        x: Math.round(over.x + (over.width - size.width) / 2),
        y: Math.round(over.y + (over.height - size.height) / 2),
        useContentSize: true,
        webPreferences: { preload: join(app.getAppPath(), 'dialog-chromium.js') },
      },
      { ...app.windows.context, router },
    );

    // The first event to settle this promise decides: an answer, the closing of the window, a
    // crash of its page or a failed load, which rejects. Later ones have no effect, so a `closed`
    // event after an answer cannot replace it.
    const answered = Promise.withResolvers<unknown>();
    router.on(DIALOG_CHANNELS.answer, (_, answer) => answered.resolve(answer));
    window.once('closed', () => answered.resolve(undefined));
    window.webContents.once('render-process-gone', () => answered.resolve(undefined));
    window.loadURL(DIALOG_PAGE_URL).catch(answered.reject);
    // The dialog goes when its parent does. The function kept here ends that listening, so that a
    // parent which outlives many dialogs does not gather a listener from each.
    const stopFollowing = parent?.once('closed', () => window.destroy());

    return answered.promise.finally(() => {
      stopFollowing?.();
      window.destroy();
    });
  }

  async function ask(parent: ShellWindow | null, options: MessageBoxOptions): Promise<number> {
    const answer = await show(parent, { kind: 'question', ...options });
    // Anything but a number, such as the undefined of a closed window, becomes the cancel button,
    // or button 0 if none is named.
    return typeof answer === 'number' ? answer : (options.cancelId ?? 0);
  }

  async function pick(parent: ShellWindow | null, mode: PickerRequest['mode'], options: SaveDialogOptions) {
    const home = app.getPath('home');
    // An absolute default path stands as it is, and a relative one starts from home. With home
    // `/home/me`, a new file `out/a.txt` gives the folder `/home/me/out` and the name `a.txt`; if
    // `out` does not exist, the picker opens in home and keeps the name.
    const start = resolve(home, options.defaultPath ?? '');
    const startsInFolder = kindOf(start) === 'folder';
    const folder = startsInFolder ? start : dirname(start);
    const verb = mode === 'save' ? 'Save' : 'Open';

    const answer = await show(parent, {
      kind: 'picker',
      mode,
      title: options.title ?? verb,
      buttonLabel: options.buttonLabel ?? verb,
      folder: kindOf(folder) === 'folder' ? folder : home,
      name: startsInFolder ? '' : basename(start),
      filters: options.filters ?? [],
    });
    // Anything but a list of strings becomes an empty list, which the callers below report as
    // cancelled.
    return z.array(z.string()).catch([]).parse(answer);
  }

  return {
    showMessageBox: ask,

    async showErrorBox(title, text) {
      // Logged before the wait, so that the error is on record even if the app never becomes
      // ready.
      console.error(`${title}: ${text}`);
      await app.whenReady();
      await ask(null, { type: 'error', message: title, detail: text, buttons: ['OK'] });
    },

    async showOpenDialog(parent, options) {
      const filePaths = await pick(parent, modeOf(options), options);
      return { canceled: filePaths.length === 0, filePaths };
    },

    async showSaveDialog(parent, options) {
      const [filePath = ''] = await pick(parent, 'save', options);
      return { canceled: filePath === '', filePath };
    },
  };
}
