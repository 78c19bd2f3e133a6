const PLAIN_PREFIX = 'data:image/svg+xml,';
const BASE64_PREFIX = 'data:image/svg+xml;base64,';

// Both processes have `atob`, but shared code is compiled without either runtime's globals.
declare function atob(encoded: string): string;

export function isSvgDataUrl(source: string): boolean {
  return source.startsWith('data:image/svg+xml');
}

/** An SVG is only ever shown through such an address, as a picture, where its scripts cannot run. */
export function svgToDataUrl(svg: string): string {
  return PLAIN_PREFIX + encodeURIComponent(svg.toWellFormed()).replaceAll("'", '%27');
}

export function svgFromDataUrl(url: string | null | undefined): string | null {
  try {
    if (url?.startsWith(PLAIN_PREFIX)) return decodeURIComponent(url.slice(PLAIN_PREFIX.length));
    if (!url?.startsWith(BASE64_PREFIX)) return null;

    const bytes = [...atob(url.slice(BASE64_PREFIX.length))];
    return decodeURIComponent(
      bytes.map((byte) => `%${byte.charCodeAt(0).toString(16).padStart(2, '0')}`).join(''),
    );
  } catch {
    return null;
  }
}
