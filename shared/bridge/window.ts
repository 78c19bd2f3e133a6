import { z } from 'zod';
import { invoke, push, send } from './contract';

/** The title-bar buttons that the page draws on Windows and Linux. */
export const windowControlsChannels = {
  minimize: invoke('window:minimize').returns<{ ok: true }>(),
  toggleMaximize: invoke('window:toggle-maximize').returns<{ ok: true; maximized: boolean }>(),
  close: invoke('window:close').returns<{ ok: true }>(),
  isMaximized: invoke('window:is-maximized').returns<boolean>(),
  onMaximizeChange: push<boolean>('window:maximize-changed'),
};

/** The items of a Mac's Edit menu that act on more than text. */
export type EditCommand = 'undo' | 'redo' | 'delete' | 'selectAll';

export const menuChannels = {
  onEditCommand: push<EditCommand>('menu:edit-command'),
};

export const resolvedThemeSchema = z.enum(['dark', 'light']);

export const themeChannels = {
  getSystemIsDark: invoke('theme:get-system-is-dark').returns<boolean>(),
  /** Kept for the splash of the next start. */
  savePreference: send('theme:save-preference', resolvedThemeSchema),
  onSystemChanged: push<boolean>('theme:system-changed'),
};
