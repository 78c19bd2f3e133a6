/** The global in which a host that cannot load custom schemes names the address it serves them under. */
export const SCHEME_GATEWAY_GLOBAL = '__orvaneSchemeGateway';

/** What the `app:` scheme serves the files of the program's own pages under. */
export const PROGRAM_FILES_URL = 'app://program/';

const LOCAL_SCHEME_URL = /^(media|app|thumbnail):\/\/(.*)$/is;

/** Windows would sign in there, with the operator's own name, to draw one picture of a design. */
function isFileOnServer(url: string): boolean {
  const address = /^file:/i.test(url) ? URL.parse(url) : null;
  return address !== null && (address.host !== '' || address.pathname.startsWith('//'));
}

/**
 * Turns a `media://`, `app://` or `thumbnail://` address into one that this page can load; a file on a server
 * becomes an empty page, and any other address comes back as it is. Call it where the address meets an element, a style or `fetch`, and never store the
 * result: stores, documents and databases hold the scheme form only.
 */
export function toLoadableUrl(url: string): string {
  if (isFileOnServer(url)) return 'about:blank';

  const gateway: unknown = Reflect.get(globalThis, SCHEME_GATEWAY_GLOBAL);
  if (typeof gateway !== 'string') return url;

  return url.replace(LOCAL_SCHEME_URL, (_, scheme: string, rest: string) => {
    return `${gateway}${scheme.toLowerCase()}/${rest}`;
  });
}
