/*
 * Gives capture failures one error type with a code that callers can branch on, and builds the
 * wording that names the element and origin at fault. The two describing functions feed the
 * message of the load error.
 */
import type { CaptureErrorCode } from '@shared/thumbnails/capture';
import type { MediaElement } from '@/utils/playback/mediaElements';

export class CaptureError extends Error {
  override name = 'CaptureError';
  readonly code: CaptureErrorCode;

  constructor(code: CaptureErrorCode, message: string, cause?: unknown) {
    super(message, { cause });
    this.code = code;
  }
}

export function describeMediaElement(element: MediaElement): string {
  // The search starts at the element itself and goes outwards, so the nearest node id wins.
  const nodeId = element.closest('[data-node-id]')?.getAttribute('data-node-id');
  return `<${element.localName}>${nodeId ? ` of node "${nodeId}"` : ''}`;
}

export function describeMediaOrigin(element: MediaElement): string {
  // currentSrc is empty until the browser has picked a source, hence the fallback to src.
  // URL.parse gives null for text that is no absolute URL, where the constructor would throw.
  const url = URL.parse(element.currentSrc || element.src);
  if (!url) return 'an unknown origin';

  // A data: or blob: URL has no host, so only its scheme is named.
  return url.host ? `${url.protocol}//${url.host}` : url.protocol;
}

export function captureMediaLoadError(element: MediaElement, cause?: unknown): CaptureError {
  const message =
    `Capture blocked: ${describeMediaElement(element)} never loaded its media. Its source is served from ` +
    `${describeMediaOrigin(element)} and never produced a usable frame, so the thumbnail would otherwise ship ` +
    'with that spot blank. Check that the file exists at that origin and that it allows this request, then try again.';

  return new CaptureError('media-load-failed', message, cause);
}
