import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';

const COLOR_THEME_KEY = 'kesrin-color-theme';

const logger = createRendererLogger('EditorPickers');

/** The theme of the colour pickers that do not follow the design's own. It lasts from one run to the next. */
export const usePickerMemory = create(() => ({
  colorThemeId: localStorage.getItem(COLOR_THEME_KEY) ?? undefined,
}));

export function rememberColorTheme(colorThemeId: string): void {
  usePickerMemory.setState({ colorThemeId });

  try {
    localStorage.setItem(COLOR_THEME_KEY, colorThemeId);
  } catch (error) {
    logger.warn('Failed to persist the color theme:', error);
  }
}
