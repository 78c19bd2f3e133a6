/*
 * Reports whether the system is dark, both on request and as a push when that changes, and stores
 * the theme that the page chose. The stored theme is a small JSON file in the user data folder,
 * checked against a schema when it is read. Pushes begin once startListening has been called,
 * separately from the registration of the handlers.
 */
import { join } from 'node:path';
import { resolvedThemeSchema, themeChannels } from '@shared/bridge/window';
import type { ShellTheme } from '@shell/system';
import type { ShellWindow } from '@shell/windows';
import { z } from 'zod';
import { readJsonFileSync } from '../../utils/files/readJsonFile';
import { writeFileAtomicSync } from '../../utils/files/writeFileAtomic';
import { BaseHandler } from '../BaseHandler';
import { pushTo } from '../pushTo';

const PREFERENCE_FILE = 'theme-preference.json';
const preferenceSchema = z.object({ theme: resolvedThemeSchema });

type ResolvedTheme = z.infer<typeof resolvedThemeSchema>;

/** Tells the page the system's theme, and remembers the page's own for the splash of the next start. */
export class ThemeHandler extends BaseHandler {
  constructor(
    private readonly theme: ShellTheme,
    private readonly userDataPath: string,
  ) {
    super();
  }

  /**
   * Static, so the saved theme can be read at startup before a handler exists. The result is
   * undefined when no valid preference could be read.
   */
  static readSavedTheme(userDataPath: string): ResolvedTheme | undefined {
    return readJsonFileSync(join(userDataPath, PREFERENCE_FILE), preferenceSchema)?.theme;
  }

  getName() {
    return 'ThemeHandler';
  }

  getHandlers() {
    // Only the question about the system is limited to the main window here. Saving a preference
    // carries no such option.
    return [
      this.handle(themeChannels.getSystemIsDark, () => this.theme.shouldUseDarkColors(), {
        mainWindowOnly: true,
      }),
      this.handle(themeChannels.savePreference, (_event, theme) => this.savePreference(theme)),
    ];
  }

  startListening(getMainWindow: () => ShellWindow | null): void {
    // The window is looked up at each change and not once at the start, because it may be closed
    // or replaced in between. Calling startListening twice would register two listeners and push
    // every change twice.
    this.theme.on('updated', () => {
      pushTo(getMainWindow(), themeChannels.onSystemChanged, this.theme.shouldUseDarkColors());
    });
  }

  private savePreference(theme: ResolvedTheme): void {
    // Compares with the file itself and not with a remembered value, so saving the same theme
    // again costs a read but no write.
    if (ThemeHandler.readSavedTheme(this.userDataPath) === theme) return;

    // A failed write is swallowed, and the page's request still succeeds. The file keeps its
    // earlier theme, or stays absent.
    try {
      writeFileAtomicSync(join(this.userDataPath, PREFERENCE_FILE), JSON.stringify({ theme }));
    } catch {
      // The file only colours the next splash.
    }
  }
}
