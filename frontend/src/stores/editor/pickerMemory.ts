import { z } from 'zod';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';

const COLOR_THEME_KEY = 'kesrin-color-theme';
const RECENT_FONTS_KEY = 'orvane-recent-fonts';
const MAX_RECENT_FONTS = 5;

const logger = createRendererLogger('EditorPickers');

function readRecentFonts(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(RECENT_FONTS_KEY) ?? '[]');
    return z.array(z.string()).parse(stored).slice(0, MAX_RECENT_FONTS);
  } catch (error) {
    logger.warn('Failed to load recent fonts:', error);
    return [];
  }
}

function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch (error) {
    logger.warn(`Failed to persist ${key}:`, error);
  }
}

/** What the editor's pickers remember from one design, and one run, to the next. */
export const usePickerMemory = create(() => ({
  /** The theme of the colour pickers that do not follow the design's own. */
  colorThemeId: localStorage.getItem(COLOR_THEME_KEY) ?? undefined,
  /** Most recent first. */
  recentFonts: readRecentFonts(),
}));

export function rememberColorTheme(colorThemeId: string): void {
  usePickerMemory.setState({ colorThemeId });
  store(COLOR_THEME_KEY, colorThemeId);
}

export function rememberFont(family: string): void {
  const others = usePickerMemory.getState().recentFonts.filter((recent) => recent !== family);
  const recentFonts = [family, ...others].slice(0, MAX_RECENT_FONTS);

  usePickerMemory.setState({ recentFonts });
  store(RECENT_FONTS_KEY, JSON.stringify(recentFonts));
}
