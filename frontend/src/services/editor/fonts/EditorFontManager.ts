/*
 * Keeps the load state of each font family together with the recent and user font lists, and tells
 * subscribers when one of them changes. The public loaders differ only in the attempt they hand to
 * load(), which skips loaded families, records the outcome and never passes a failure on to the
 * caller. State changes end in notifyListeners(), which raises a version number at once and calls
 * the listeners a little later. Both lists are read from storage when the manager is built and
 * written back on change, while load states last only as long as the instance. The one instance
 * exported at the end is built on import, so its importers share that state.
 */
import type { FontCategory } from '@shared/fonts/fontCatalog';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { createSingleFlight } from '@shared/utils/singleFlight';
import { sleep } from '@shared/utils/sleep';
import { createRendererLogger } from '@/utils/logger';
import {
  type FontDefinition,
  MAX_RECENT_FONTS,
  SHIPPED_FONTS,
  storedRecentFonts,
  storedUserFonts,
} from './fontLists';
import { loadShippedFamily, loadWebFamily } from './fontLoads';

export type FontFilter = FontCategory | 'all';

interface FontLoadState {
  loaded: boolean;
  loading: boolean;
  error?: string;
}

const PRELOAD_PAUSE_MS = 16;

const NOT_LOADED: FontLoadState = { loaded: false, loading: false };
const LOADED: FontLoadState = { loaded: true, loading: false };

const logger = createRendererLogger('EditorFontManager');

/** The fonts that the editor offers, those chosen lately, and whether the page can draw each yet. */
export class EditorFontManager {
  /**
   * A family without an entry counts as not loaded. Entries are replaced whole and not edited,
   * which lets NOT_LOADED and LOADED be shared between families.
   */
  private readonly loadedFonts = new Map<string, FontLoadState>();
  /**
   * Keyed by the family alone: neither the kind of load nor the weights are part of the key.
   */
  private readonly shareLoad = createSingleFlight<void>();
  private readonly listeners = new ChangeListeners();
  /**
   * Cut again on reading, because the stored list may be longer than the limit.
   */
  private recentFonts = storedRecentFonts.read().slice(0, MAX_RECENT_FONTS);
  private userFonts = storedUserFonts.read();
  private version = 0;
  private notifyScheduled = false;

  /**
   * This and getVersion are arrow properties, so they keep their instance when handed over as bare
   * functions.
   */
  readonly subscribe = (listener: () => void) => this.listeners.add(listener);
  readonly getVersion = () => this.version;

  getAllFonts() {
    return { recent: this.getRecentFontDefs(), recommended: SHIPPED_FONTS, userAdded: this.userFonts };
  }

  getFontsByCategory(category: FontFilter): FontDefinition[] {
    const fonts = [...SHIPPED_FONTS, ...this.userFonts];

    // Under 'all' a font stays only if it is the very object that getFontByFamily finds first, so
    // a user font with a shipped name drops out. This compares identity and needs both methods to
    // search the same objects in the same order.
    return fonts.filter((font) =>
      category === 'all' ? font === this.getFontByFamily(font.family) : font.category === category,
    );
  }

  searchFonts(text: string): readonly FontDefinition[] {
    const query = text.trim().toLowerCase();
    // A blank search gives the shipped fonts alone, without the user's.
    if (!query) return SHIPPED_FONTS;

    return this.getFontsByCategory('all').filter(({ family, category, tags = [] }) =>
      [family, category, ...tags].some((word) => word.toLowerCase().includes(query)),
    );
  }

  /** A shipped family hides a user font of the same name. */
  getFontByFamily(family: string): FontDefinition | undefined {
    return [...SHIPPED_FONTS, ...this.userFonts].find((font) => font.family === family);
  }

  getRecentFontDefs(): FontDefinition[] {
    // A remembered family that no list defines any more is dropped here, so the result can be
    // shorter than recentFonts.
    return this.recentFonts.flatMap((family) => this.getFontByFamily(family) ?? []);
  }

  addToRecent(family: string): void {
    // Taking the family out first makes a repeated choice move to the front and not appear twice.
    // With A, B, C, D, E, choosing C gives C, A, B, D, E, and choosing F gives F, A, B, C, D.
    const others = this.recentFonts.filter((recent) => recent !== family);
    this.setRecentFonts([family, ...others].slice(0, MAX_RECENT_FONTS));
  }

  clearRecentFonts(): void {
    this.setRecentFonts([]);
  }

  getFontLoadState(family: string): FontLoadState {
    return this.loadedFonts.get(family) ?? NOT_LOADED;
  }

  isFontLoaded(family: string): boolean {
    return this.getFontLoadState(family).loaded;
  }

  loadBundledFont(family: string): Promise<void> {
    return this.load(family, 'bundled font', async () =>
      (await loadShippedFamily(family))
        ? LOADED
        : { ...NOT_LOADED, error: `Font "${family}" not available or timed out` },
    );
  }

  /** Loads a family from the web font service, and keeps it among the user fonts. */
  loadGoogleFont(family: string, weights: readonly number[] = [400, 700]): Promise<void> {
    return this.load(family, 'Google Font', async () => {
      await loadWebFamily(family, weights);

      // Reached only once the web load has succeeded. The list outlives the session but the load
      // states do not, so a family loaded again may be in it already. No notification is needed
      // here: the LOADED returned below makes load() send one, after the list has changed.
      if (!this.userFonts.some((font) => font.family === family)) {
        this.userFonts = [
          ...this.userFonts,
          { family, category: 'sans-serif', source: 'google-api', weights },
        ];
        storedUserFonts.write(this.userFonts);
      }
      logger.debug(`Loaded Google Font: ${family}`);
      return LOADED;
    });
  }

  async preloadFonts(families: readonly string[]): Promise<void> {
    // One failing family cannot cut the others short, since load() turns failures into states.
    await Promise.all(families.map((family) => this.loadBundledFont(family)));
  }

  /** One at a time: decoding them all at once would hold up the page, which also draws the screens. */
  async preloadBundledFonts(): Promise<void> {
    const families = SHIPPED_FONTS.map((font) => font.family);

    logger.debug('Preloading bundled fonts...');
    for (const family of families) {
      // Skipping before the sleep also spares the pause for families that are ready.
      if (this.isFontLoaded(family)) continue;

      await this.loadBundledFont(family);
      await sleep(PRELOAD_PAUSE_MS);
    }

    const loaded = families.filter((family) => this.isFontLoaded(family));
    logger.debug(`Preloaded ${loaded.length}/${families.length} bundled fonts`);
  }

  /** Never rejects: the outcome is the family's state. A family that failed is tried again when next asked for. */
  private load(family: string, kind: string, attempt: () => Promise<FontLoadState>): Promise<void> {
    if (this.isFontLoaded(family)) return Promise.resolve();

    return this.shareLoad(family, async () => {
      // Replacing the whole state also clears the error of an earlier attempt.
      this.setLoadState(family, { loaded: false, loading: true });

      try {
        this.setLoadState(family, await attempt());
      } catch (failure) {
        // A thrown value that is not an Error, or an Error with an empty message, would leave
        // nothing to show, so both get a fixed text.
        const error = (failure instanceof Error && failure.message) || 'Unknown error';
        logger.warn(`Failed to load ${kind} "${family}":`, failure);
        this.setLoadState(family, { ...NOT_LOADED, error });
      }
    });
  }

  private setLoadState(family: string, state: FontLoadState): void {
    this.loadedFonts.set(family, state);
    this.notifyListeners();
  }

  private setRecentFonts(families: string[]): void {
    this.recentFonts = families;
    storedRecentFonts.write(families);
    this.notifyListeners();
  }

  /** The changes of one task reach each listener once. */
  private notifyListeners(): void {
    // Raised before the listeners run, so a reader that compares versions in between already sees
    // the change.
    this.version += 1;
    if (this.notifyScheduled) return;

    this.notifyScheduled = true;
    queueMicrotask(() => {
      // Cleared before the listeners run: a change that one of them makes then schedules another
      // round and is not lost.
      this.notifyScheduled = false;
      this.listeners.notify();
    });
  }
}

export const editorFontManager = new EditorFontManager();
