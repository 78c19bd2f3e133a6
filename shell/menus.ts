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
  /**
   * For the roles of a Mac's Edit menu, which by themselves act on text only: takes a choice by hand, or answers false to
   * leave it to the role. The role always has the key, which the page has seen by then.
   */
  takeChoice?: () => boolean;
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
