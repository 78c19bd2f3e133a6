/*
 * Tests the font manager with a fake clock, a fake document.fonts and stylesheets that never reach
 * the network. Shipped fonts go through the mocked load, and web fonts through link elements whose
 * outcome the test picks. What should outlast a run is checked by making a second manager, which
 * shares nothing with the first but localStorage.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EditorFontManager } from './EditorFontManager';

const load = vi.fn<(face: string) => Promise<unknown>>();
const familiesOf = (fonts: readonly { family: string }[]) => fonts.map((font) => font.family);

/** Answers the stylesheets that were asked for, each of which meets this outcome. */
function serveStylesheets(outcome: 'load' | 'error' | 'silence'): string[] {
  const asked: string[] = [];

  // The link is caught before it enters the page, so nothing is fetched. Its event is sent at
  // once, and "silence" is an event nobody listens for, which leaves the manager to its timeout.
  vi.spyOn(document.head, 'append').mockImplementation((link) => {
    if (!(link instanceof HTMLLinkElement)) return;
    asked.push(link.href);
    link.dispatchEvent(new Event(outcome));
  });
  return asked;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubEnv('VITE_WEB_FONTS_URL', 'https://fonts.example');
  // Fonts and choices stored by one test would otherwise turn up in the next.
  localStorage.clear();
  load.mockReset().mockResolvedValue([]);

  // The check always says no, so a font counts as loaded through load alone.
  const fonts = { ready: Promise.resolve(), check: () => false, load };
  Object.defineProperty(document, 'fonts', { value: fonts, configurable: true });
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

it('remembers the latest choices for the next run, and tells of them once', async () => {
  // Valid JSON of the wrong shape, which the manager has to survive when it starts.
  localStorage.setItem('orvane-recent-fonts', '{"not":"a list"}');
  const manager = new EditorFontManager();
  const listener = vi.fn();
  manager.subscribe(listener);

  // Lora is chosen twice and ends up once, in front. Inter, the oldest choice, has dropped out by
  // the end, and Gone has no definition to return.
  for (const family of ['Inter', 'Lato', 'Lora', 'Gone', 'Anton', 'Jost', 'Lora'])
    manager.addToRecent(family);
  // Listeners are told in a microtask, so seven choices in a row make one call.
  await Promise.resolve();

  expect(listener).toHaveBeenCalledOnce();
  expect(familiesOf(new EditorFontManager().getRecentFontDefs())).toEqual(['Lora', 'Jost', 'Anton', 'Lato']);
});

it('gives up on a shipped font that hangs, tries it again, and never loads it twice', async () => {
  const manager = new EditorFontManager();
  // The first load never settles. Later calls get the default answer from beforeEach, which
  // resolves.
  load.mockReturnValueOnce(new Promise(() => {}));

  const first = manager.loadBundledFont('Lora');
  // A second request during the load shares the promise of the first and starts no load of its
  // own.
  expect(manager.loadBundledFont('Lora')).toBe(first);
  expect(manager.getFontLoadState('Lora')).toEqual({ loaded: false, loading: true });

  await vi.advanceTimersByTimeAsync(2000);
  expect(manager.getFontLoadState('Lora').error).toBe('Font "Lora" not available or timed out');

  await manager.preloadFonts(['Lora']);
  await manager.preloadFonts(['Lora']);
  expect(manager.isFontLoaded('Lora')).toBe(true);
  // One call for the load that hung and one for the retry. The second preload finds the font
  // loaded and adds none.
  expect(load).toHaveBeenCalledTimes(2);
});

it('keeps a web font for the next run, behind a shipped one of the same name', async () => {
  const asked = serveStylesheets('load');
  const manager = new EditorFontManager();
  await manager.loadGoogleFont('Zilla & Co', [400]);
  await manager.loadGoogleFont('Lora');

  // The name is encoded for the address: the spaces become %20 and the ampersand %26, which would
  // otherwise end the family parameter.
  expect(asked[0]).toBe('https://fonts.example/css2?family=Zilla%20%26%20Co:wght@400&display=swap');
  // The new manager knows the font from storage, and the search ignores case and the space in
  // front.
  expect(familiesOf(new EditorFontManager().searchFonts(' ZILLA'))).toEqual(['Zilla & Co']);
  // One match and not two: the shipped Lora, known by its serif category, hides the web font of
  // that name.
  expect(manager.searchFonts('lora')).toMatchObject([{ category: 'serif' }]);
});

it.each([
  ['https://fonts.example', 'error', 'Failed to load Zilla'],
  ['https://fonts.example', 'silence', 'Google Font "Zilla" stylesheet timeout'],
  ['', 'load', 'No web font service is set up'],
] as const)('adds no web font from "%s" on %s', async (service, outcome, error) => {
  vi.stubEnv('VITE_WEB_FONTS_URL', service);
  serveStylesheets(outcome);
  const manager = new EditorFontManager();

  // The clock has to move while the load is waiting. Awaiting the load first would hang in the
  // silent case, as fake time does not pass by itself.
  await Promise.all([manager.loadGoogleFont('Zilla'), vi.advanceTimersByTimeAsync(5000)]);

  expect(manager.getFontLoadState('Zilla')).toEqual({ loaded: false, loading: false, error });
  // A failed font must not be listed, or it would be offered without being usable.
  expect(manager.getAllFonts().userAdded).toEqual([]);
});
