import { errorFields } from '@shared/utils/errorName';
import type { MenuItem, MenuRole } from '@shell/menus';
import type { Shell } from '@shell/shell';
import { getCloudSettings } from '../../services/cloud/cloudSettings';
import { logger } from '../../utils/logger';

const PRODUCT_NAME = 'Orvane';
const SEPARATOR: MenuItem = { type: 'separator' };

const roles = (...names: MenuRole[]): MenuItem[] => names.map((role) => ({ role }));

interface MenuOptions {
  isMac: boolean;
  includeDeveloperMenu: boolean;
  /** The projector would show the desktop. */
  isShowUnderWay: boolean;
  /** Absent when no support page is configured. */
  openSupport?: () => void;
}

/** Replaces the shell's default menu, whose Reload is one keystroke away from wiping a live service. */
export function installApplicationMenu(
  { app, menus, desktop }: Shell,
  { isShowUnderWay = false } = {},
): void {
  const { websiteUrl } = getCloudSettings();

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
  menus.setApplicationMenu(
    buildAppMenuTemplate({
      isMac: process.platform === 'darwin',
      includeDeveloperMenu: !app.isPackaged,
      isShowUnderWay,
      openSupport: websiteUrl ? () => openPage(`${websiteUrl}/support`) : undefined,
    }),
  );
}

export function buildAppMenuTemplate(options: MenuOptions): MenuItem[] {
  const { isMac, includeDeveloperMenu, isShowUnderWay, openSupport } = options;
  const template: MenuItem[] = [
    { label: 'File', submenu: isMac ? [{ role: 'close', label: 'Close Window' }] : roles('quit') },
    editMenu(isMac),
    viewMenu(),
    {
      label: 'Window',
      submenu: [...roles('minimize', 'zoom'), SEPARATOR, { role: isMac ? 'front' : 'close' }],
    },
  ];

  if (isMac) template.unshift(macApplicationMenu(isShowUnderWay));
  if (includeDeveloperMenu) {
    template.push({ label: 'Developer', submenu: roles('reload', 'forceReload', 'toggleDevTools') });
  }
  if (openSupport) {
    template.push({ role: 'help', submenu: [{ label: `${PRODUCT_NAME} Support`, click: openSupport }] });
  }
  return template;
}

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

function editMenu(isMac: boolean): MenuItem {
  const last = isMac ? roles('pasteAndMatchStyle', 'delete') : [...roles('delete'), SEPARATOR];

  return {
    label: 'Edit',
    submenu: [
      ...roles('undo', 'redo'),
      SEPARATOR,
      ...roles('cut', 'copy', 'paste'),
      ...last,
      { role: 'selectAll' },
    ],
  };
}

function viewMenu(): MenuItem {
  // Registered zoom keys would be taken before the design editor, which zooms its canvas with them, sees them.
  const zoomItems = roles('resetZoom', 'zoomIn', 'zoomOut').map((item) => ({
    ...item,
    registerAccelerator: false,
  }));

  return { label: 'View', submenu: [...zoomItems, SEPARATOR, { role: 'togglefullscreen' }] };
}
