import { PAGE_HOST } from '../server/addresses';

const DISABLED_FEATURES = [
  'BackForwardCache',
  'MediaRouter',
  'OptimizationHints',
  'Translate',
  'OverscrollHistoryNavigation',
  // It parses the program's scripts anew at every start, where the browser keeps them compiled.
  'BackgroundResourceFetch',
  // The address bar's pages would each cost a process, in windows that have no address bar.
  'InitialWebUI',
  'PreloadTopChromeWebUI',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'WebUIOmniboxPopup',
  'WebUIReloadButton',
  // Otherwise the browser's own keyboard and media controls act on a live video.
  'HardwareMediaKeyHandling',
  // Otherwise windows of one origin share a process, and a crash of one takes the screens down.
  'ProcessPerSiteUpToMainFrameThreshold',
  // A process that waits for a page of another site, which never comes.
  'SpareRendererForSitePerProcess',
];

/** Most of the network's work here is to fetch the program's own files, which needs no process of its own. */
const ENABLED_FEATURES = ['NetworkServiceInProcess2'];

/** What makes a browser behave as this program's shell rather than as somebody's browser. */
export function shellSwitches(serverPort: number): string[] {
  return [
    '--remote-debugging-pipe',
    '--no-startup-window',
    `--host-resolver-rules=MAP ${PAGE_HOST} 127.0.0.1:${serverPort}`,

    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-infobars',
    '--disable-extensions',
    '--disable-component-extensions-with-background-pages',
    '--disable-default-apps',
    '--disable-sync',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-breakpad',
    '--password-store=basic',
    '--use-mock-keychain',
    `--disable-features=${DISABLED_FEATURES.join(',')}`,
    `--enable-features=${ENABLED_FEATURES.join(',')}`,

    '--disable-popup-blocking',
    '--autoplay-policy=no-user-gesture-required',
    '--disable-hang-monitor',
    '--disable-ipc-flooding-protection',
    '--enable-unsafe-swiftshader',

    // A screen must keep moving while its window is covered or has no focus.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
  ];
}

/** What every process started on a profile needs. */
export function profileSwitches(profilePath: string): string[] {
  return [
    `--user-data-dir=${profilePath}`,
    // Otherwise a bar above the workspace warns of the switches that make it one.
    '--test-type',
    // The browser refuses to run as root inside its sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
}
