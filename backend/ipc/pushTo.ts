import type { PushChannel } from '@shared/bridge/contract';
import type { ShellWindow } from '@shell/windows';

/** Tells a window's page something. Answers false when the window or its page is gone. */
export function pushTo<Payload>(
  window: ShellWindow | null,
  channel: PushChannel<Payload>,
  ...payload: NoInfer<undefined extends Payload ? [payload?: Payload] : [payload: Payload]>
): boolean {
  if (!window || window.isDestroyed() || window.webContents.isDestroyed()) return false;

  window.webContents.send(channel.name, ...payload);
  return true;
}
