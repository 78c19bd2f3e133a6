import type { DisplayInfo } from '@shared/screens/displayInfo';

const SHELL_PAGE = './output-shell.html';

const LOAD_POLL_MS = 100;

const pageToken = Date.now().toString(36);
let openCount = 0;

/** The main process reads the address and the features to place the window. A repeated name would reuse an old window. */
export function openChildWindow({ id, bounds, fingerprint }: DisplayInfo): Window | null {
  const { x, y, width, height } = bounds;
  const name = `output-${fingerprint || 'display'}-${pageToken}-${++openCount}`;
  const features = Object.entries({ width, height, left: x, top: y }).map(
    ([feature, pixels]) => `${feature}=${Math.round(pixels)}`,
  );
  if (fingerprint) features.push(`fingerprint=${fingerprint}`);

  return window.open(`${SHELL_PAGE}#display=${id}`, name, features.join(','));
}

/**
 * Calls back once, when the window's page has loaded. The window begins on an empty page, and its listeners
 * outlast that page only where the engine takes both for one origin, which `file:` pages cannot count on.
 */
export function whenShellLoaded(child: Window, signal: AbortSignal, onLoaded: () => void): void {
  const waiting = new AbortController();
  const until = AbortSignal.any([signal, waiting.signal]);

  function check(): void {
    if (child.closed || child.location.href === 'about:blank' || child.document.readyState !== 'complete')
      return;

    waiting.abort();
    onLoaded();
  }

  const poll = setInterval(check, LOAD_POLL_MS);
  until.addEventListener('abort', () => clearInterval(poll));
  child.addEventListener('load', check, { signal: until });
}
