import { useEffect, useLayoutEffect, useState } from 'react';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

/** Read by the script in `index.html` before the next start paints anything. */
const LAST_THEME_KEY = 'ks-theme-mode';

const logger = createRendererLogger('Theme');

const prefersDark = () => matchMedia('(prefers-color-scheme: dark)');

/** The page's own guess, until the main process has answered. */
function useSystemTheme() {
  const [system, setSystem] = useState(() => ({ isDark: prefersDark().matches, settled: false }));

  useEffect(() => {
    const { getSystemIsDark, onSystemChanged } = window.appAPI.theme;
    const settle = (isDark: boolean) => setSystem({ isDark, settled: true });

    getSystemIsDark().then(settle, () => {
      logger.debug('System theme unavailable, keeping the page guess');
      setSystem((guess) => ({ ...guess, settled: true }));
    });
    const stopFollowing = onSystemChanged(settle);

    // Where the main process has to ask for the system's theme, the page knows of a change seconds before it.
    const preference = prefersDark();
    preference.onchange = () => settle(preference.matches);
    return () => {
      preference.onchange = null;
      stopFollowing();
    };
  }, []);

  return system;
}

function applyTheme(theme: 'dark' | 'light'): void {
  const root = document.documentElement;

  // The page begins in the last theme, and a switch costs a layout.
  if (root.dataset.theme !== theme) {
    root.classList.add('theme-switching');
    root.dataset.theme = theme;
    root.getBoundingClientRect();
    requestAnimationFrame(() => root.classList.remove('theme-switching'));
  }

  try {
    localStorage.setItem(LAST_THEME_KEY, theme);
  } catch {
    // The next start then begins in the system's theme for a moment.
  }
}

export function ThemeModeApplier() {
  const mode = useUnifiedStore((state) => state.theme.mode);
  const system = useSystemTheme();

  const systemTheme = system.isDark ? 'dark' : 'light';
  const theme = mode === 'system' ? systemTheme : mode;
  const settled = mode !== 'system' || system.settled;

  useLayoutEffect(() => applyTheme(theme), [theme]);

  useEffect(() => {
    if (settled) window.appAPI.theme.savePreference(theme);
  }, [theme, settled]);

  return null;
}
