import { join, sep } from 'node:path';
import type { Readable } from 'node:stream';
import { fileResponse } from '../../common/fileResponse';
import type { SchemeHandler } from '../../schemes';
import { PARCEL_PATH } from '../page/wire';
import { BLANK_PAGE_PATH, DIALOG_PAGE_PATH, type PageSource, schemeUrlOf } from './addresses';
import type { PageRequest, Route } from './loopbackServer';
import type { ParcelOffice } from './Parcels';

const BLANK_PAGE =
  '<!doctype html><meta charset="utf-8"><link rel="icon" href="data:,"><title>Orvane</title>';
/** The host itself draws the dialogs into it. */
const BLANK_PAGE_POLICY = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; connect-src 'self'";
const MEDIA_CHUNK_BYTES = 2 * 1024 * 1024;

const refusal = (status: number) => new Response(null, { status });

function withHeaders(response: Response, added: Record<string, string>): Response {
  const headers = { ...Object.fromEntries(response.headers), ...added };
  return new Response(response.body, { status: response.status, headers });
}

/**
 * A player asks for "the rest of the file" and holds the connection while it plays. The browser opens only
 * six to one host, so a few videos would starve every picture. Given a piece, a player asks for the next.
 */
function limitMediaRange(headers: Headers): void {
  const isPlayer = ['video', 'audio'].includes(headers.get('sec-fetch-dest') ?? '');
  const [, start] = /^bytes=(\d+)-$/.exec(headers.get('range') ?? '') ?? [];
  if (isPlayer && start) headers.set('range', `bytes=${start}-${Number(start) + MEDIA_CHUNK_BYTES - 1}`);
}

async function serveScheme(url: string, request: PageRequest, handlers: ReadonlyMap<string, SchemeHandler>) {
  const handler = handlers.get(URL.parse(url)?.protocol.slice(0, -1) ?? '');
  if (!handler) return refusal(404);

  limitMediaRange(request.headers);
  const response = await handler(new Request(url, request));
  // These files share the page's origin here, so one that is opened as a document must not run as the page.
  return withHeaders(response, { 'content-security-policy': 'sandbox' });
}

async function servePageFile(path: string, request: PageRequest, folder: string): Promise<Response> {
  let file: string;
  try {
    file = join(folder, decodeURIComponent(path));
  } catch {
    return refusal(400);
  }
  if (!file.startsWith(folder + sep)) return refusal(403);

  const response = await fileResponse(file, request);
  const isNamedByContent = response.ok && path.startsWith('/assets/');
  return withHeaders(response, { 'cache-control': isNamedByContent ? 'max-age=31536000' : 'no-store' });
}

async function serveParcel(ticket: string, body: Readable, parcels: ParcelOffice): Promise<Response> {
  if (ticket === '') return new Response(parcels.fromPages.deposit(Buffer.concat(await body.toArray())));

  const parcel = parcels.toPages.claim(ticket);
  return parcel ? new Response(parcel, { headers: { 'cache-control': 'no-store' } }) : refusal(404);
}

export function createRoute(
  pages: PageSource,
  schemeHandlers: ReadonlyMap<string, SchemeHandler>,
  parcels: ParcelOffice,
): Route {
  return async (target, request, body) => {
    const [path = ''] = target.split('?');
    if (path === BLANK_PAGE_PATH || path === DIALOG_PAGE_PATH) {
      return new Response(BLANK_PAGE, {
        headers: { 'content-type': 'text/html', 'content-security-policy': BLANK_PAGE_POLICY },
      });
    }
    if (path.startsWith(PARCEL_PATH)) return serveParcel(path.slice(PARCEL_PATH.length), body, parcels);
    if (path === '/favicon.ico') return new Response(null, { status: 204 });

    const schemeUrl = schemeUrlOf(target);
    if (schemeUrl) return serveScheme(schemeUrl, request, schemeHandlers);

    if (!pages.devServerOrigin) return servePageFile(path, request, pages.folder);
    const headers = { accept: request.headers.get('accept') ?? '*/*' };
    return fetch(pages.devServerOrigin + target, { headers });
  };
}
