/*
 * Answers a thumbnail URL with the bytes of a picture file. The URL is parsed and checked first,
 * then the file is looked up, then read. A URL that fails the checks ends in 400, a picture that
 * is not found in 404, and an error during lookup or reading in 500. A 404 for a request without a
 * variant also schedules a database update, which runs after the handler has moved on.
 */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { isPresetFileId } from '@shared/presets/document';
import { isThumbnailVariant } from '@shared/thumbnails/addresses';
import { errorFields } from '@shared/utils/errorName';
import type { SchemeHandler } from '@shell/schemes';
import type { UnifiedPresetDatabase } from '../db/presetDb/UnifiedPresetDatabase';
import { findThumbnailFile } from '../services/thumbnails/thumbnailFiles';
import { createLogger } from '../utils/logger';

const CONTENT_TYPES: Record<string, string> = {
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.mp4': 'video/mp4',
};

const log = createLogger('ThumbnailProtocol');

function resolveThumbnailRequest(rawUrl: string) {
  // `URL.parse` gives null for bad input instead of throwing. That matters because the handler
  // calls this function outside its `try`.
  const url = URL.parse(rawUrl);
  if (!url) return { ok: false, reason: 'Malformed thumbnail URL' } as const;

  const { host: presetId, searchParams } = url;
  const variant = searchParams.get('variant') ?? undefined;
  if (!isPresetFileId(presetId)) return { ok: false, reason: 'Invalid preset id' } as const;
  if (variant !== undefined && !isThumbnailVariant(variant))
    return { ok: false, reason: 'Invalid variant' } as const;

  // `||` also replaces an empty value, so `?v=&t=` gets version 0 and the current time.
  const version = searchParams.get('v') || '0';
  return {
    ok: true,
    presetId,
    variant,
    version,
    timestamp: searchParams.get('t') || String(Date.now()),
  } as const;
}

/** The next listing then reports no picture, and pages stop asking for it. It waits until the 404 is out. */
function enqueueMissingThumbnailCleanup({ rows }: UnifiedPresetDatabase, presetId: string): void {
  // The callback runs outside the handler's `try`, so it needs its own, or a database error would
  // go uncaught.
  setImmediate(() => {
    try {
      if (!rows.getMetadata(presetId)?.thumbnailPath) return;

      rows.setThumbnailPath(presetId, null);
      log.info(`Cleared stale thumbnail_path in DB for: ${presetId}`);
    } catch (error) {
      log.warn(`Failed to clear stale thumbnail_path for ${presetId}:`, errorFields(error));
    }
  });
}

/** Serves `thumbnail://<presetId>?variant=&v=&t=`. A picture is small, and is read whole. */
export function createThumbnailProtocolHandler(library: UnifiedPresetDatabase): SchemeHandler {
  return async ({ url }) => {
    const request = resolveThumbnailRequest(url);
    if (!request.ok) {
      log.warn('Rejected thumbnail request', { reason: request.reason });
      return { status: 400, statusText: `Bad Request: ${request.reason}` };
    }

    const { presetId, variant, version, timestamp } = request;
    log.debug(`Serving thumbnail: ${presetId}`);

    try {
      const path = findThumbnailFile(library.files.thumbnailsDir, presetId, variant);
      if (!path) {
        log.warn('Thumbnail not found', { presetId, variant });
        // A missing variant does not clear the path, which belongs to the preset as a whole.
        if (!variant) enqueueMissingThumbnailCleanup(library, presetId);
        return { status: 404, statusText: 'Thumbnail not found' };
      }

      // For a `.webp` file and `?v=3&t=17`, the type is `image/webp` and the ETag `"3-17"`. An
      // extension outside the table is sent as PNG. The browser may keep the answer for a year
      // without asking again, so a changed picture needs a changed URL.
      const headers = {
        'Content-Type': CONTENT_TYPES[extname(path)] ?? 'image/png',
        'Cache-Control': 'public, max-age=31536000, immutable',
        ETag: `"${version}-${timestamp}"`,
        'X-Preset-Id': presetId,
        'X-Version': version,
        'Access-Control-Allow-Origin': '*',
      };
      // The `await` keeps a failed read inside the `try`: a file that vanishes after the lookup
      // gives a 500.
      return { status: 200, headers, body: await readFile(path) };
    } catch (error) {
      log.error('❌ Error serving thumbnail:', errorFields(error));
      return { status: 500, body: 'Internal server error' };
    }
  };
}
