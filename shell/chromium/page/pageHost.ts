import { SCHEME_GATEWAY_GLOBAL } from '@shared/shell/loadableUrl';
import type { PageHost } from '@shared/shell/pageHost';
import { trackFilePaths } from './filePaths';
import { connectToHost } from './pageMessaging';
import type { PageSettings } from './wire';

declare const pageSettings: PageSettings;

const BROWSER_FUNCTION_KEYS = ['F1', 'F3', 'F5', 'F6', 'F7', 'F12'];
const BROWSER_COMMAND_KEYS = [...'rnthjuospdfglkb'];

function isBrowserShortcut(event: KeyboardEvent): boolean {
  if (BROWSER_FUNCTION_KEYS.includes(event.key)) return true;
  return (
    (event.ctrlKey || event.metaKey) &&
    !event.altKey &&
    BROWSER_COMMAND_KEYS.includes(event.key.toLowerCase())
  );
}

/** Runs `handle` after every listener of the page's own, so that none of them finds the event already handled. */
function afterThePage<Name extends 'keydown' | 'contextmenu' | 'dragover'>(
  name: Name,
  handle: (event: WindowEventMap[Name]) => void,
): void {
  const moveToEnd = () => {
    removeEventListener(name, handle);
    addEventListener(name, handle);
  };
  addEventListener(name, moveToEnd, true);
}

/** Reload, above all, must not be one keystroke away in the middle of a service. */
function silenceBrowserControls(): void {
  afterThePage('keydown', (event) => {
    if (isBrowserShortcut(event)) event.preventDefault();
  });

  afterThePage('contextmenu', (event) => {
    const isEditable = event.target instanceof Element && event.target.matches(':read-write');
    if (!isEditable) event.preventDefault();
  });

  // A browser opens a file that is dropped where the page takes none.
  afterThePage('dragover', (event) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  });
}

export function createChromiumPageHost(): PageHost {
  const messaging = connectToHost();

  Reflect.set(globalThis, SCHEME_GATEWAY_GLOBAL, pageSettings.schemeGateway);
  if (!pageSettings.devTools) silenceBrowserControls();

  return {
    messaging,
    platform: pageSettings.platform,
    hasWindowFrame: true,
    bridgeData: pageSettings.bridgeData,
    getTraceFlag: (name) => pageSettings.traceFlags[name],
    getPathForFile: trackFilePaths(messaging),
    expose: (name, namespace) => void Reflect.set(globalThis, name, namespace),
  };
}
