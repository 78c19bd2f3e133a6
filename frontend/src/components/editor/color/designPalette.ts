import { createContext } from 'react';

export interface DesignPalette {
  /** The colours that the design already uses. */
  colors: readonly string[];
  themeId: string | undefined;
  onThemeChange(themeId: string): void;
}

export const DesignPaletteContext = createContext<DesignPalette>({
  colors: [],
  themeId: undefined,
  onThemeChange() {},
});
