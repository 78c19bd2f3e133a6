import { errorFields } from '@shared/utils/errorName';
import type { ShellDisplay, ShellDisplays } from '@shell/displays';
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
  /** The one it was on: another may stand in its place by the next start, such as the projector. */
  display: z.object({ id: z.number(), label: z.string() }).optional(),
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

type Screen = Pick<ShellDisplay, 'id' | 'label' | 'bounds' | 'workArea'>;

const isOn = ({ id, label, bounds }: Screen, { x, y, display }: MainWindowState) =>
  (!display || (display.id === id && display.label === label)) &&
  x >= bounds.x &&
  x < bounds.x + bounds.width &&
  y >= bounds.y &&
  y < bounds.y + bounds.height;

/**
 * The saved position counts only while its corner is on the same screen, where the operator can grab it. A window too large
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

/** Brings the workspace to the operator's own screen when an output is about to cover the one that it is on. */
export function leaveDisplay(window: ShellWindow, displayId: number, displays: ShellDisplays): void {
  const primary = displays.getPrimaryDisplay();
  const bounds = window.getNormalBounds();
  if (displayId === primary.id || displays.getDisplayMatching(window.getBounds()).id !== displayId) return;

  const { workArea } = primary;
  const width = Math.min(bounds.width, workArea.width);
  const height = Math.min(bounds.height, workArea.height);
  const wasMaximized = window.isMaximized();
  if (wasMaximized) window.unmaximize();
  window.setBounds({
    x: workArea.x + Math.round((workArea.width - width) / 2),
    y: workArea.y + Math.round((workArea.height - height) / 2),
    width,
    height,
  });
  if (wasMaximized) window.maximize();
  log.info('The workspace has made room for an output');
}

export function setupWindowStatePersistence(
  store: SettingsStore,
  window: ShellWindow,
  displays: ShellDisplays,
): void {
  let pendingSave: NodeJS.Timeout | undefined;

  function save(): void {
    clearTimeout(pendingSave);
    if (window.isDestroyed()) return;

    try {
      const bounds = window.getNormalBounds();
      const { id, label } = displays.getDisplayMatching(bounds);
      store.set(STATE_KEY, { ...bounds, isMaximized: window.isMaximized(), display: { id, label } });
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
