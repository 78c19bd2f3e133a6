import { isRecord } from '@shared/utils/isRecord';

/** The function through which a page sends. */
export const SEND_BINDING = '__orvaneSend';
/** The function through which the host delivers to a page. */
export const RECEIVE_GLOBAL = '__orvaneReceive';

/** What the host tells a bridge script, as the one argument of the function that wraps it. */
export interface PageSettings {
  platform: string;
  bridgeData?: string;
  schemeGateway: string;
  traceFlags: Record<string, string | undefined>;
  /** Whether the browser's own shortcuts (reload, developer tools) stay available. */
  devTools: boolean;
}

/** The host answers this channel itself. */
export const FILE_PATHS_CHANNEL = 'shell:paths-of-files';

/** The files whose paths a page is asking for. */
export const PENDING_FILES_GLOBAL = '__orvanePendingFiles';

/** A message with an `id` is a request, and is answered under that `id`. */
export interface PageMessage {
  id?: number;
  channel: string;
  args: unknown[];
}

export type HostMessage =
  | { kind: 'push'; channel: string; args: unknown[] }
  | { kind: 'reply'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string };

export function isPageMessage(value: unknown): value is PageMessage {
  return (
    isRecord(value) &&
    typeof value.channel === 'string' &&
    Array.isArray(value.args) &&
    (value.id === undefined || typeof value.id === 'number')
  );
}

/** Where a page posts a parcel, and, followed by a ticket, where it fetches one. */
export const PARCEL_PATH = '/-/parcel/';

/** What comes through the pipe is a message, which is a JSON record or array, or the ticket of a parcel. */
export function isTicket(text: string): boolean {
  return !text.startsWith('{') && !text.startsWith('[');
}
