import { stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { hashIntoIndex } from '@backend/services/media/mediaIndex/hashIntoIndex';
import type { MediaIndexRow } from '@backend/services/media/mediaIndex/indexRecords';
import { MEDIA_MAX_IMAGE_BYTES, MEDIA_MAX_VIDEO_BYTES } from '@cloud/sync/limits';
import { mimeForMediaExt } from '@shared/media/extensions';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { noteCloudLibraryWriteAccepted } from '../../status/syncHealth';
import type { SyncError } from '../../transport/syncError';
import type { MediaContext } from '../engine/MediaContext';
import { planParts, sendParts } from './uploadParts';

export type UploadOutcome = { itemId: string; sha256: string } | 'held' | 'too-large' | SyncError;

/** On the bytes or on the upload itself, not on whoever sends them. */
const VERDICTS = new Set<number | undefined>([400, 404, 409, 422]);

/** Brings a file into the cloud, from where an earlier try was cut off. It is read only once the cloud takes it. */
export async function uploadFile(
  ctx: MediaContext,
  local: MediaIndexRow,
  mayGoOn: () => boolean,
): Promise<UploadOutcome> {
  const { transport, teamId, sessions } = ctx;
  const { id: localId, name, ext, type, relPath } = local;
  const { root, index } = ctx.library;
  const path = join(dirname(root), relPath);
  const isVideo = type === 'video';

  const { size } = await stat(path);
  if (size > (isVideo ? MEDIA_MAX_VIDEO_BYTES : MEDIA_MAX_IMAGE_BYTES)) return 'too-large';

  let sha256 = local.sha256 ?? (await hashIntoIndex(index, local, path));
  let isSureOfBytes = local.sha256 === null;
  const mime = mimeForMediaExt(ext);
  const kind = isVideo ? ('video' as const) : ('image' as const);
  let partsSent = -1;

  for (;;) {
    const opened = await transport.initMediaUpload({ teamId, localId, sha256, size, mime, name, kind });
    if (!opened.ok) return opened.error;
    noteCloudLibraryWriteAccepted();
    if ('mediaId' in opened.data) {
      await sessions.forget(localId);
      return { itemId: opened.data.mediaId, sha256 };
    }

    const { uploadSessionId } = opened.data;
    const known = sessions.read(localId);
    const hasSameBytes = known?.sha256 === sha256;
    const goesOn = hasSameBytes && known.uploadSessionId === uploadSessionId;
    if (!goesOn && !isSureOfBytes) {
      // Somebody may have changed the file behind the library's back.
      const asked = sha256;
      sha256 = await hashIntoIndex(index, local, path);
      isSureOfBytes = true;
      if (sha256 !== asked) continue;
    }
    const session = goesOn
      ? known
      : { uploadSessionId, sha256, etags: {}, startedAt: Date.now(), hasBegunAnew: hasSameBytes };

    const owed = planParts(opened.data, size, session.etags);
    const outcome = await sendParts(ctx, { localId, path, contentType: mime, mayGoOn }, session, owed);
    const sentNow = Object.keys(session.etags).length;
    const isWhole = sentNow >= Math.ceil(size / opened.data.partSizeBytes);

    // The addresses of a long upload run out. As long as it gets on, it asks for new ones.
    const needsAddresses =
      outcome === 'sent' ? !isWhole : typeof outcome === 'object' && outcome.status === 403;
    if (needsAddresses && sentNow > partsSent) {
      partsSent = sentNow;
      continue;
    }
    if (needsAddresses)
      return { kind: 'protocol', retryable: true, message: 'the cloud takes no more parts' };
    if (outcome !== 'sent') return outcome;

    const finished = await transport.finalizeMediaUpload({
      teamId,
      uploadSessionId,
      etags: Object.entries(session.etags).map(([number, etag]) => ({ partNumber: Number(number), etag })),
      ...withoutUndefined({ derivedFrom: outgoingMediaDerivedFrom(local.derivedFrom) }),
    });
    // Once there is a verdict, these parts are of no more use.
    if (finished.ok || VERDICTS.has(finished.error.status)) await sessions.forget(localId);
    if (!finished.ok && finished.error.status === 422 && !isSureOfBytes) {
      // They may have changed since the first parts went up.
      partsSent = -1;
      continue;
    }
    if (!finished.ok) return finished.error;

    noteCloudLibraryWriteAccepted();
    return { itemId: finished.data.mediaId, sha256 };
  }
}

/** Of an edited copy: what it was made from. One that stays on this computer is never sent. */
function outgoingMediaDerivedFrom(derivedFrom: MediaIndexRow['derivedFrom']) {
  if (!derivedFrom || derivedFrom.localOnly) return undefined;
  return { mediaId: derivedFrom.mediaId, recipe: derivedFrom.recipe };
}
