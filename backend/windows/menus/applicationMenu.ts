/*
 * Builds the application menu as plain data and hands it to the shell. The installer gathers what
 * depends on the running program, such as platform, packaging and support address, and passes it
 * as options to the template builder, which reads no global state itself. Edit commands on macOS
 * take a detour through the focused main window's page before their role applies.
 */
import { type EditCommand, menuChannels } from '@shared/bridge/window';
import { errorFields } from '@shared/utils/errorName';
import type { MenuItem, MenuRole } from '@shell/menus';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { pushTo } from '../../ipc/pushTo';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { logger } from '../../utils/logger';

const PRODUCT_NAME = 'Orvane';
/**
 * One object shared by all the menus, so it must not be changed in place.
 */
const SEPARATOR: MenuItem = { type: 'separator' };

const roles = (...names: MenuRole[]): MenuItem[] => names.map((role) => ({ role }));

interface MenuOptions {
  isMac: boolean;
  /**
   * Brings Reload and the developer tools back, which is why the installer sets it only for an
   * unpackaged build.
   */
  includeDeveloperMenu: boolean;
  /** The projector would show the desktop. */
  isShowUnderWay: boolean;
  /** Has the page do what the command's key does. Answers false while another window, such as a file dialog, is in front. */
  editPage: (command: EditCommand) => boolean;
  /** Absent when no support page is configured. */
  openSupport?: () => void;
}

/** Replaces the shell's default menu, whose Reload is one keystroke away from wiping a live service. */
export function installApplicationMenu(
  { app, menus, desktop }: Shell,
  getMainWindow: () => ShellWindow | null,
  { isShowUnderWay = false } = {},
): void {
  // Read once per installation: a changed address reaches the menu only when it is installed
  // again.
  const { websiteUrl } = getCloudSettings();

  // Opening can fail after the click has returned, so the rejection is caught and logged here.
  function openPage(url: string): void {
    desktop.openExternal(url).catch((error: unknown) => {
      logger.error('Failed to open the support page:', errorFields(error));
    });
  }

  menus.setAboutPanelOptions({
    applicationName: PRODUCT_NAME,
    applicationVersion: app.getVersion(),
    version: '',
  });
  // The show state is fixed into the template, so the menu has to be installed again when a show
  // starts or ends.
  menus.setApplicationMenu(
    buildAppMenuTemplate({
      isMac: process.platform === 'darwin',
      includeDeveloperMenu: !app.isPackaged,
      isShowUnderWay,
      editPage(command) {
        // Looked up at each command, so a main window created after the menu is still found. With
        // no window, or an unfocused one, the answer is false and nothing is pushed.
        const window = getMainWindow();
        return window?.isFocused() === true && pushTo(window, menuChannels.onEditCommand, command);
      },
      openSupport: websiteUrl ? () => openPage(`${websiteUrl}/support`) : undefined,
    }),
  );
}

/**
 * Order matters here, as the entries become the menu bar from left to right. Closing the window
 * sits under File on macOS and under Window elsewhere, where File holds Quit.
 */
export function buildAppMenuTemplate(options: MenuOptions): MenuItem[] {
  const { isMac, includeDeveloperMenu, isShowUnderWay, editPage, openSupport } = options;
  const template: MenuItem[] = [
    { label: 'File', submenu: isMac ? [{ role: 'close', label: 'Close Window' }] : roles('quit') },
    editMenu(isMac, editPage),
    viewMenu(),
    {
      label: 'Window',
      submenu: [...roles('minimize', 'zoom'), SEPARATOR, { role: isMac ? 'front' : 'close' }],
    },
  ];

  // Goes in front because macOS treats the first menu as the application's own.
  if (isMac) template.unshift(macApplicationMenu(isShowUnderWay));
  if (includeDeveloperMenu) {
    template.push({ label: 'Developer', submenu: roles('reload', 'forceReload', 'toggleDevTools') });
  }
  // Without a support page there is no Help menu at all, rather than an empty one.
  if (openSupport) {
    template.push({ role: 'help', submenu: [{ label: `${PRODUCT_NAME} Support`, click: openSupport }] });
  }
  return template;
}

/**
 * During a show only the program's own Hide is dropped; hiding the others leaves its output in
 * place.
 */
function macApplicationMenu(isShowUnderWay: boolean): MenuItem {
  const hide: MenuItem = { role: 'hide', label: `Hide ${PRODUCT_NAME}` };

  return {
    label: PRODUCT_NAME,
    submenu: [
      { role: 'about', label: `About ${PRODUCT_NAME}` },
      SEPARATOR,
      { role: 'services' },
      SEPARATOR,
      ...(isShowUnderWay ? [] : [hide]),
      ...roles('hideOthers', 'unhide'),
      SEPARATOR,
      { role: 'quit', label: `Quit ${PRODUCT_NAME}` },
    ],
  };
}

function editMenu(isMac: boolean, editPage: MenuOptions['editPage']): MenuItem {
  // Off macOS the spread of false adds nothing, leaving a plain role. Cut, copy and paste do not
  // pass through here and keep their plain roles on both.
  const edit = (role: EditCommand): MenuItem => ({
    role,
    ...(isMac && { takeChoice: () => editPage(role) }),
  });

  return {
    label: 'Edit',
    submenu: [
      edit('undo'),
      edit('redo'),
      SEPARATOR,
      ...roles('cut', 'copy', 'paste'),
      ...(isMac ? roles('pasteAndMatchStyle') : []),
      edit('delete'),
      ...(isMac ? [] : [SEPARATOR]),
      edit('selectAll'),
    ],
  };
}

/**
 * Choosing a zoom item from the menu still works, since each keeps its role and gives up only the
 * registered key.
 */
function viewMenu(): MenuItem {
  // Registered zoom keys would be taken before the design editor, which zooms its canvas with them, sees them.
  const zoomItems = roles('resetZoom', 'zoomIn', 'zoomOut').map((item) => ({
    ...item,
    registerAccelerator: false,
  }));

  return { label: 'View', submenu: [...zoomItems, SEPARATOR, { role: 'togglefullscreen' }] };
}
