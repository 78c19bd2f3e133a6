import { DisplayList } from '@shell/common/DisplayList';
import type { ShellDisplay } from '@shell/displays';
import { createFakeShell } from '@shell/testing/fakeShell';

export function screenAt(id: number, x: number, more: Partial<ShellDisplay> = {}): ShellDisplay {
  const bounds = { x, y: 0, width: 1920, height: 1080 };
  return {
    id,
    label: '',
    bounds,
    workArea: bounds,
    internal: false,
    scaleFactor: 1,
    displayFrequency: 60,
    ...more,
  };
}

/** A shell on a laptop, which is display 1, with these screens. `connect` replaces them and raises the events. */
export function fakeDesk(...screens: ShellDisplay[]) {
  const displays = new DisplayList();
  const connect = (...attached: ShellDisplay[]) =>
    displays.update([screenAt(1, 0, { internal: true }), ...attached]);
  connect(...screens);

  const shell = { ...createFakeShell(), displays };
  return { shell, connect, mainWindow: shell.windows.create() };
}
