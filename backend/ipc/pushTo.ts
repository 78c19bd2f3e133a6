import type { PushChannel } from '@shared/bridge/contract';
import type { ShellWindow, ShellWindows } from '@shell/windows';

type Arguments<Payload> = NoInfer<undefined extends Payload ? [payload?: Payload] : [payload: Payload]>;

/** Tells a window's page something. Answers false when the window or its page is gone. */
export function pushTo<Payload>(
  window: ShellWindow | null,
  channel: PushChannel<Payload>,
  ...payload: Arguments<Payload>
): boolean {
  if (!window || window.isDestroyed() || window.webContents.isDestroyed()) return false;

  window.webContents.send(channel.name, ...payload);
  return true;
}

/** Tells the page of every open window. */
export function pushToAll<Payload>(
  windows: Pick<ShellWindows, 'getAll'>,
  channel: PushChannel<Payload>,
  ...payload: Arguments<Payload>
): void {
  for (const window of windows.getAll()) pushTo(window, channel, ...payload);
}
