import { errorFields } from '@shared/utils/errorName';
import type { Rectangle, ShellWindow } from '@shell/windows';
import { z } from 'zod';
import { createLogger } from '../utils/logger';
import type { SettingsStore } from '../utils/store';

const STATE_KEY = 'mainWindowState';
const DEFAULT_SIZE = { width: 1600, height: 900 };
export const MIN_SIZE = { width: 1024, height: 640 };
const SAVE_DELAY_MS = 500;

const log = createLogger('MainWindow');

const stateSchema = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
  isMaximized: z.boolean().optional(),
});

type MainWindowState = z.infer<typeof stateSchema>;

export function loadSavedWindowState(store: SettingsStore | null): MainWindowState | undefined {
  try {
    return stateSchema.safeParse(store?.get(STATE_KEY)).data;
  } catch (error) {
    log.error('Failed to load window state:', errorFields(error));
    return undefined;
  }
}

type Screen = Record<'bounds' | 'workArea', Rectangle>;

const isOn = ({ bounds }: Screen, { x, y }: Pick<Rectangle, 'x' | 'y'>) =>
  x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;

/**
 * The saved position counts only while its corner is on a screen, where the operator can grab it. A window too large
 * for its screen shrinks to it, as far as the workspace can.
 */
export function initialBounds(
  saved: MainWindowState | undefined,
  displays: readonly Screen[],
  primary: Screen,
): Partial<Rectangle> {
  const width = saved?.width || DEFAULT_SIZE.width;
  const height = saved?.height || DEFAULT_SIZE.height;
  const screen = saved && displays.find((display) => isOn(display, saved));
  const { workArea } = screen ?? primary;

  return {
    width: Math.max(MIN_SIZE.width, Math.min(width, workArea.width)),
    height: Math.max(MIN_SIZE.height, Math.min(height, workArea.height)),
    ...(screen && {
      x: width > workArea.width ? workArea.x : saved.x,
      y: height > workArea.height ? workArea.y : saved.y,
    }),
  };
}

export function setupWindowStatePersistence(store: SettingsStore, window: ShellWindow): void {
  let pendingSave: NodeJS.Timeout | undefined;

  function save(): void {
    clearTimeout(pendingSave);
    if (window.isDestroyed()) return;

    try {
      store.set(STATE_KEY, { ...window.getNormalBounds(), isMaximized: window.isMaximized() });
    } catch (error) {
      log.error('Failed to save window state:', errorFields(error));
    }
  }

  function saveSoon(): void {
    clearTimeout(pendingSave);
    pendingSave = setTimeout(save, SAVE_DELAY_MS);
  }

  window.on('move', saveSoon);
  window.on('resize', saveSoon);
  window.on('close', save);
}
