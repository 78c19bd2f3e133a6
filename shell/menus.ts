import type { ShellWebContents } from './windows';

export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'close'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'pasteAndMatchStyle'
  | 'delete'
  | 'selectAll'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'front'
  | 'reload'
  | 'forceReload'
  | 'toggleDevTools'
  | 'help';

export interface MenuItem {
  type?: 'separator';
  role?: MenuRole;
  label?: string;
  enabled?: boolean;
  registerAccelerator?: boolean;
  click?: () => void;
  submenu?: MenuItem[];
}

interface AboutPanelOptions {
  applicationName: string;
  applicationVersion: string;
  version: string;
}

export interface ShellMenus {
  setApplicationMenu(template: MenuItem[]): void;
  setAboutPanelOptions(options: AboutPanelOptions): void;
  /** Pops a menu up at the pointer. */
  popup(contents: ShellWebContents, template: MenuItem[]): void;
}
