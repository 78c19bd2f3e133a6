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

function reject(reason: string): Response {
  log.warn('Rejected thumbnail request', { reason });
  return new Response(null, { status: 400, statusText: `Bad Request: ${reason}` });
}

/** The next listing then reports no picture, and pages stop asking for it. */
function forgetMissingThumbnail(library: UnifiedPresetDatabase, presetId: string): void {
  try {
    if (library.rows.getMetadata(presetId)?.thumbnailPath) library.rows.setThumbnailPath(presetId, null);
  } catch (error) {
    log.warn(`Failed to clear stale thumbnail_path for ${presetId}:`, errorFields(error));
  }
}

/** Serves `thumbnail://<presetId>?variant=&v=&t=`. A picture is small, and is read whole. */
export function createThumbnailProtocolHandler(library: UnifiedPresetDatabase): SchemeHandler {
  return async (request) => {
    const { host: presetId, searchParams } = new URL(request.url);
    const variant = searchParams.get('variant') ?? undefined;
    if (!isPresetFileId(presetId)) return reject('Invalid preset id');
    if (variant !== undefined && !isThumbnailVariant(variant)) return reject('Invalid variant');

    try {
      const path = findThumbnailFile(library.files.thumbnailsDir, presetId, variant);
      if (!path) {
        log.warn('Thumbnail not found', { presetId, variant });
        if (!variant) setImmediate(forgetMissingThumbnail, library, presetId);
        return new Response(null, { status: 404, statusText: 'Thumbnail not found' });
      }

      const version = searchParams.get('v') || '0';
      const headers = {
        'Content-Type': CONTENT_TYPES[extname(path)] ?? 'image/png',
        'Cache-Control': 'public, max-age=31536000, immutable',
        ETag: `"${version}-${searchParams.get('t') || Date.now()}"`,
        'X-Preset-Id': presetId,
        'X-Version': version,
        'Access-Control-Allow-Origin': '*',
      };
      return new Response(await readFile(path), { headers });
    } catch (error) {
      log.error('Error serving thumbnail:', errorFields(error));
      return Response.json({ error: 'Internal server error' }, { status: 500 });
    }
  };
}
