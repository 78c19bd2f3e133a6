import type { IpcEvent } from '@shell/messaging';
import type { ShellWindow } from '@shell/windows';
import { createLogger } from '../utils/logger';
import { type AppPagePolicy, addressProtocol, isOwnAppPage } from '../windows/appPagePolicy';

const SENDER_REFUSED_ERROR = 'Request refused: it did not come from a Orvane window.';
const REFUSAL_LOG_WINDOW_MS = 10_000;

const log = createLogger('IpcSenderGuard');

/** Throws unless the request comes from one of the program's own pages. */
export function requireOwnPage(event: IpcEvent, channel: string, policy: AppPagePolicy): void {
  const addresses = senderPageUrls(event);
  if (addresses.some((address) => isOwnAppPage(address, policy))) return;

  // Only the scheme is logged: a file address can carry the user's name.
  const scheme = addresses[0] ? addressProtocol(addresses[0]) : 'no-page';
  const warning = 'Refused an IPC request from a page that is not part of the app';
  log.throttle('refused', REFUSAL_LOG_WINDOW_MS, 'warn', warning, { channel, scheme });
  log.once(
    'first-refusal',
    'error',
    `IPC sender refused (first this session): channel=${channel} scheme=${scheme}`,
  );

  throw new Error(SENDER_REFUSED_ERROR);
}

export function validateIpcSender(event: IpcEvent, allowedWindow: ShellWindow | null): boolean {
  if (!allowedWindow || allowedWindow.isDestroyed()) {
    log.error('❌ IPC Security: Missing window');
    return false;
  }

  if (event.sender !== allowedWindow.webContents) {
    log.error('❌ IPC Security: Unauthorized sender attempt blocked');
    return false;
  }
  return true;
}

/** The window's address comes first: the frame can be missing after a reload or under memory pressure. */
function senderPageUrls(event: IpcEvent): string[] {
  const sources = [
    () => (event.sender.isDestroyed() ? '' : event.sender.getURL()),
    () => event.senderFrame?.url,
  ];

  return sources.flatMap((read) => {
    try {
      return read() || [];
    } catch {
      return [];
    }
  });
}
