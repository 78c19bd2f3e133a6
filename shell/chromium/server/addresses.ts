import { pathToFileURL } from 'node:url';

/** A fixed, secure origin whatever port the server got, so that local storage lasts from launch to launch. */
export const PAGE_HOST = 'orvane.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;

export const BLANK_PAGE_PATH = '/-/blank';
export const BLANK_PAGE_URL = PAGE_ORIGIN + BLANK_PAGE_PATH;
export const DIALOG_PAGE_PATH = '/-/dialog';
export const DIALOG_PAGE_URL = PAGE_ORIGIN + DIALOG_PAGE_PATH;
export const SCHEME_GATEWAY_PATH = '/-/scheme/';

/** Where the program's pages really are: in a folder or, in a development run, on a server. */
export interface PageSource {
  folder: string;
  devServerOrigin?: string;
}

/** The scheme address that a path of the gateway stands for. */
export function schemeUrlOf(path: string): string | null {
  if (!path.startsWith(SCHEME_GATEWAY_PATH)) return null;
  return path.slice(SCHEME_GATEWAY_PATH.length).replace('/', '://');
}

function rootOf(source: PageSource): string {
  return `${source.devServerOrigin ?? pathToFileURL(source.folder).href}/`;
}

/** From the address that the main process means to the one that the browser can load. */
export function toBrowserUrl(url: string, source: PageSource): string {
  const { href } = new URL(url);
  const roots = [rootOf(source), rootOf({ folder: source.folder })];
  const root = roots.find((candidate) => href.startsWith(candidate));
  return root ? `${PAGE_ORIGIN}/${href.slice(root.length)}` : href;
}

/** From the browser's address to the one that the main process would see on any other host. */
export function toProgramUrl(url: string, source: PageSource): string {
  if (!url.startsWith(`${PAGE_ORIGIN}/`)) return url;
  if (url.startsWith(BLANK_PAGE_URL)) return '';

  const path = url.slice(PAGE_ORIGIN.length);
  return schemeUrlOf(path) ?? rootOf(source) + path.slice(1);
}
