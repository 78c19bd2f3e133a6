/*
 * Decides what answers each request of a page: the blank page, a parcel, a scheme handler, or the
 * program's own files from a folder or development server. The fixed paths are tried first,
 * because whatever matches none of them is taken for a page file. Parcels and handlers are shared
 * with the rest of the host through the objects passed in.
 */
import { join, sep } from 'node:path';
import type { Readable } from 'node:stream';
import { fileReply } from '../../common/fileReply';
import { replyOf } from '../../common/webResponse';
import type { SchemeReply } from '../../schemes';
import { PARCEL_PATH } from '../page/wire';
import { BLANK_PAGE_PATH, DIALOG_PAGE_PATH, type PageSource, schemeUrlOf } from './addresses';
import type { PageRequest, Route } from './loopbackServer';
import type { ParcelOffice } from './Parcels';
import type { SchemeHandlers } from './SchemeHandlers';

const BLANK_PAGE =
  '<!doctype html><meta charset="utf-8"><link rel="icon" href="data:,"><title>Orvane</title>';
/** The host itself draws the dialogs into it. */
const BLANK_PAGE_POLICY = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; connect-src 'self'";
const MEDIA_CHUNK_BYTES = 2 * 1024 * 1024;

/**
 * An added header replaces one of the same spelling in the reply.
 */
function withHeaders(reply: SchemeReply, added: Record<string, string>): SchemeReply {
  return { ...reply, headers: { ...reply.headers, ...added } };
}

/**
 * A player asks for "the rest of the file" and holds the connection while it plays. The browser opens only
 * six to one host, so a few videos would starve every picture. Given a piece, a player asks for the next.
 */
function withLimitedRange({ headers }: PageRequest): PageRequest['headers'] {
  const isPlayer = ['video', 'audio'].includes(headers.get('sec-fetch-dest') ?? '');
  // Only an open range such as `bytes=0-` matches; one that names its end, or several pieces,
  // passes unchanged.
  const [, start] = /^bytes=(\d+)-$/.exec(headers.get('range') ?? '') ?? [];
  if (!isPlayer || !start) return headers;

  // Both ends of a range are inclusive, hence the minus one: `bytes=0-` becomes `bytes=0-2097151`,
  // and the next piece starts at 2097152.
  const range = `bytes=${start}-${Number(start) + MEDIA_CHUNK_BYTES - 1}`;
  return { get: (name) => (name.toLowerCase() === 'range' ? range : headers.get(name)) };
}

async function serveScheme(
  url: string,
  request: PageRequest,
  handlers: SchemeHandlers,
): Promise<SchemeReply> {
  // `protocol` ends in a colon, which is cut off. An address that does not parse gives an empty
  // scheme.
  const scheme = URL.parse(url)?.protocol.slice(0, -1) ?? '';
  const handler = handlers.find(scheme, request.headers.get('referer'));
  if (!handler) return { status: 404 };

  const reply = await handler({ url, method: request.method, headers: withLimitedRange(request) });
  // These files share the page's origin here, so one that is opened as a document must not run as the page.
  return withHeaders(reply, { 'content-security-policy': 'sandbox' });
}

async function servePageFile(path: string, request: PageRequest, folder: string): Promise<SchemeReply> {
  let file: string;
  try {
    // Decoding throws on a malformed escape such as `%zz`, which is answered with 400.
    file = join(folder, decodeURIComponent(path));
  } catch {
    return { status: 400 };
  }
  // `join` has resolved any `..` by now, so the check sees the final path. The separator keeps out
  // a sibling: with the folder `/app/pages`, `/app/pages-old/x` does not pass.
  if (!file.startsWith(folder + sep)) return { status: 403 };

  const reply = await fileReply(file, request);
  // A missing asset must not be remembered for a year, so only successful replies are kept.
  const isNamedByContent = [200, 206].includes(reply.status) && path.startsWith('/assets/');
  return withHeaders(reply, { 'cache-control': isNamedByContent ? 'max-age=31536000' : 'no-store' });
}

async function serveParcel(ticket: string, body: Readable, parcels: ParcelOffice): Promise<SchemeReply> {
  if (ticket === '') {
    // The reply's body is the ticket under which the parcel now waits.
    return { status: 200, body: parcels.fromPages.deposit(Buffer.concat(await body.toArray())) };
  }

  const parcel = parcels.toPages.claim(ticket);
  return parcel
    ? { status: 200, headers: { 'cache-control': 'no-store' }, body: parcel.stream() }
    : { status: 404 };
}

export function createRoute(pages: PageSource, schemeHandlers: SchemeHandlers, parcels: ParcelOffice): Route {
  return async (target, request, body) => {
    const [path = ''] = target.split('?');
    if (path === BLANK_PAGE_PATH || path === DIALOG_PAGE_PATH) {
      return {
        status: 200,
        headers: { 'content-type': 'text/html', 'content-security-policy': BLANK_PAGE_POLICY },
        body: BLANK_PAGE,
      };
    }
    if (path.startsWith(PARCEL_PATH)) return serveParcel(path.slice(PARCEL_PATH.length), body, parcels);
    if (path === '/favicon.ico') return { status: 204 };

    // Takes `target` rather than `path`, so that the query reaches the handler.
    const schemeUrl = schemeUrlOf(target);
    if (schemeUrl) return serveScheme(schemeUrl, request, schemeHandlers);

    if (!pages.devServerOrigin) return servePageFile(path, request, pages.folder);
    const headers = { accept: request.headers.get('accept') ?? '*/*' };
    return replyOf(await fetch(pages.devServerOrigin + target, { headers }));
  };
}
