/*
 * Runs media uploads in two steps. Init answers with signed addresses, to which the client sends
 * the bytes, and finalize checks what arrived before the library gets a record of it. Masters go
 * up in parts within a session and end under a key made of church and hash; thumbs and proxies go
 * up whole, under a key made of church and media id. Bytes live in the object storage and records
 * in the church's TeamMedia, and changes to records are announced through the library's helper.
 */
import { randomUUID } from 'node:crypto';
import { MEDIA_MAX_IMAGE_BYTES, MEDIA_MAX_PROXY_BYTES, MEDIA_MAX_VIDEO_BYTES } from '@cloud/sync/limits';
import {
  type MediaUploadRequest,
  mediaAbortRequest,
  mediaDisplayRequest,
  mediaFinalizeRequest,
  mediaUploadRequest,
  renditionFinalizeRequest,
  renditionUploadRequest,
} from '@cloud/sync/media';
import { validDisplaySettings } from '@shared/media/displaySettings';
import { sniffMediaKind } from '@shared/media/mediaByteSniff';
import { DAY_MS } from '@shared/utils/durations';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { type ObjectStorage, type StoredObject, sha256Of, sizeOf } from '../storage/ObjectStorage';
import type { SyncRules } from './SyncRules';
import type { startLibrarySync } from './startLibrarySync';
import type { Rendition } from './TeamMedia';

/**
 * The code is the first half of the refusals, as in THUMB_TOO_LARGE and PROXY_REJECTED.
 */
const RENDITIONS: Record<Rendition, { maxBytes: number; code: string }> = {
  thumb: { maxBytes: 1024 ** 2, code: 'THUMB' },
  proxy: { maxBytes: MEDIA_MAX_PROXY_BYTES, code: 'PROXY' },
};

interface UploadSession {
  id: string;
  /**
   * What the client announced at init. Finalize measures the arrived bytes against this.
   */
  upload: MediaUploadRequest;
  startedAt: number;
  /** Once it is finished. */
  mediaId?: string;
}

type Library = Pick<ReturnType<typeof startLibrarySync>, 'libraryOf' | 'announce' | 'refuseOtherRoles'>;

/** Takes in a church's photos and videos, checks what has arrived, and hands out addresses to fetch them from. */
export function startMediaSync(
  cloud: ServiceFrame,
  rules: SyncRules,
  storage: ObjectStorage,
  { libraryOf, announce, refuseOtherRoles }: Library,
): void {
  const { now } = cloud.state;
  const sessions = new Map<string, UploadSession>();
  const mediaOf = (teamId: string) => libraryOf(teamId).media;
  // The hash in the key is the one that the record keeps as its content hash, so a record is
  // enough to find its master again.
  const masterKey = (teamId: string, sha256: string) => `${teamId}/${sha256}`;

  function mediaAsked(request: CloudRequest) {
    // The church comes from the query and the media id from the path. Membership is checked first,
    // then a missing or deleted record is refused.
    const { teamId } = request.member(request.url.searchParams.get('teamId') ?? '');
    return { teamId, record: mediaOf(teamId).find(request.param('mediaId')) };
  }

  function refuseWithoutRoom(teamId: string, size: number): void {
    // Exactly filling the quota is allowed: with 90 of 100 bytes used, a file of 10 passes and one
    // of 11 is refused. A church marked as full is refused at any size.
    const isFull = rules.full.has(teamId) || mediaOf(teamId).usedBytes + size > rules.mediaQuotaBytes;
    if (isFull) throw new Refusal(413, 'STORAGE_FULL');
  }

  function openSession(upload: MediaUploadRequest): UploadSession {
    // An unfinished session for the same file is used again for a day after its start, so a client
    // that asks anew gets the same id and can go on with its parts. Reuse does not extend that
    // day.
    const open = sessions
      .values()
      .find(
        ({ upload: other, startedAt, mediaId }) =>
          !mediaId &&
          startedAt > now() - DAY_MS &&
          other.teamId === upload.teamId &&
          other.localId === upload.localId &&
          other.sha256 === upload.sha256,
      );
    if (open) return open;

    const session = { id: randomUUID(), upload, startedAt: now() };
    sessions.set(session.id, session);
    return session;
  }

  cloud.route('POST /api/sync/media/init', (request) => {
    const upload = request.read(mediaUploadRequest);
    const { teamId, sha256, size, kind } = upload;
    refuseOtherRoles(request, teamId);
    rules.refuseWhilePaused(teamId);

    const media = mediaOf(teamId);
    // Comes before the search for a copy, so a removed file is refused whatever else the church
    // has.
    if (media.isRemoved(sha256)) throw new Refusal(422, 'ITEM_REMOVED_COPYRIGHT');
    const same = media.findSame(upload);
    // The client may skip the upload altogether. This also comes before the limits, since a file
    // that is already there needs no more room.
    if (same) return { json: { uploaded: true, mediaId: same.itemId } };

    if (size > (kind === 'image' ? MEDIA_MAX_IMAGE_BYTES : MEDIA_MAX_VIDEO_BYTES)) {
      throw new Refusal(413, 'FILE_TOO_LARGE');
    }
    refuseWithoutRoom(teamId, size);

    const { id } = openSession(upload);
    const partNumbers = Array.from(
      { length: Math.ceil(size / rules.mediaPartBytes) },
      (_, index) => index + 1,
    );
    const addressOf = (partNumber: number) =>
      storage.sign(request.url.origin, 'PUT', `uploads/${id}`, partNumber);
    return {
      json: {
        uploadSessionId: id,
        partSizeBytes: rules.mediaPartBytes,
        parts: partNumbers.map((partNumber) => ({ partNumber, url: addressOf(partNumber) })),
      },
    };
  });

  cloud.route('POST /api/sync/media/finalize', (request) => {
    const { teamId, uploadSessionId, etags, derivedFrom } = request.read(mediaFinalizeRequest);
    refuseOtherRoles(request, teamId);
    rules.refuseWhilePaused(teamId);

    const session = sessions.get(uploadSessionId);
    // An unknown session and one of another church get the same answer. The optional chaining
    // covers the unknown one, as undefined equals no church's id.
    if (session?.upload.teamId !== teamId) throw new Refusal(404, 'UPLOAD_NOT_FOUND');
    // A repeated finalize gets the first answer. The joined upload is gone by then, so the steps
    // below could not run twice.
    if (session.mediaId) return { json: { mediaId: session.mediaId } };

    const { upload } = session;
    const key = `uploads/${uploadSessionId}`;
    storage.join(key, etags);
    const object = storage.find(key);
    // Removed before the check, so that refused bytes do not stay under the upload's key. The
    // object is already in hand for the check and for keeping.
    storage.delete(key);
    refuseOtherBytes(object, upload);
    // Reached only when size, hash and kind agree, so the key's hash is that of the bytes under
    // it.
    storage.keep(masterKey(teamId, upload.sha256), object);

    // A second computer may have finished the same file first.
    const same = mediaOf(teamId).findSame(upload);
    // Noting the media id closes the session: openSession passes it over from now on, and a
    // repeated finalize reads it.
    session.mediaId = same?.itemId ?? mediaOf(teamId).add({ ...upload, derivedFrom });
    announce(teamId);
    return { json: { mediaId: session.mediaId } };
  });

  cloud.route('POST /api/sync/media/abort', (request) => {
    const { teamId, uploadSessionId } = request.read(mediaAbortRequest);
    request.member(teamId);
    // Aborting what is unknown, already aborted or another church's does nothing and is no error.
    if (sessions.get(uploadSessionId)?.upload.teamId !== teamId) return;

    // A later finalize with this id is answered with a 404. The master of a finished upload has a
    // different key and is not touched.
    sessions.delete(uploadSessionId);
    storage.delete(`uploads/${uploadSessionId}`);
  });

  cloud.route('DELETE /api/sync/media/{mediaId}', (request) => {
    const { teamId, record } = mediaAsked(request);
    refuseOtherRoles(request, teamId);
    // Library items and media have separate delete routes, because their ids live in separate
    // maps. A second deletion ends in the lookup's 404.
    mediaOf(teamId).delete(record.itemId);
    announce(teamId);
  });

  cloud.route('GET /api/sync/media/{mediaId}/url', (request) => {
    const { teamId, record } = mediaAsked(request);
    return { json: { url: storage.sign(request.url.origin, 'GET', masterKey(teamId, record.contentHash)) } };
  });

  cloud.route('POST /api/sync/media/{mediaId}/display', (request) => {
    const display = request.read(mediaDisplayRequest);
    const { teamId, rotation, aspectBehavior, name } = display;
    refuseOtherRoles(request, teamId);

    const valid = validDisplaySettings({ rotation, aspectBehavior });
    // The validator's result is compared with the input, so a value that it would drop or alter is
    // refused instead of being quietly changed.
    if (valid.rotation !== rotation || valid.aspectBehavior !== aspectBehavior) {
      throw new Refusal(422, 'DISPLAY_INVALID');
    }
    // Rotation is compared with undefined because 0 is a real setting, while an empty name or
    // aspect behaviour counts as nothing sent.
    if (rotation === undefined && !aspectBehavior && !name) throw new Refusal(422, 'NOTHING_TO_SET');

    const stored = mediaOf(teamId).changeDisplay(request.param('mediaId'), display);
    announce(teamId);
    // Answers with what is stored, which may differ from what was sent when onlyIfUnset kept an
    // older value.
    return {
      json: { rotation: stored.rotation, aspectBehavior: stored.aspectBehavior, name: stored.title },
    };
  });

  // Both renditions get the same three routes and differ only in path, size limit, refusal codes
  // and key.
  for (const rendition of ['thumb', 'proxy'] as const) {
    const { maxBytes, code } = RENDITIONS[rendition];
    const keyOf = (teamId: string, mediaId: string) => `${teamId}/${mediaId}/${rendition}`;

    cloud.route(`POST /api/sync/media/{mediaId}/${rendition}/init`, (request) => {
      const { teamId, size } = request.read(renditionUploadRequest);
      refuseOtherRoles(request, teamId);
      const record = mediaOf(teamId).find(request.param('mediaId'));
      // One rendition of a kind serves all computers, so the client need not send its own.
      if (record[rendition]) return { json: { uploaded: true } };

      if (size > maxBytes) throw new Refusal(413, `${code}_TOO_LARGE`);
      refuseWithoutRoom(teamId, size);
      return { json: { url: storage.sign(request.url.origin, 'PUT', keyOf(teamId, record.itemId)) } };
    });

    cloud.route(`POST /api/sync/media/{mediaId}/${rendition}/finalize`, (request) => {
      const { teamId, sha256 } = request.read(renditionFinalizeRequest);
      refuseOtherRoles(request, teamId);
      const { itemId } = mediaOf(teamId).find(request.param('mediaId'));

      const object = storage.find(keyOf(teamId, itemId));
      // The record gets the rendition only after the hash matches, so the manifest does not offer
      // one that has not arrived intact.
      if (sha256Of(object) !== sha256) throw new Refusal(422, `${code}_REJECTED`);
      // The size is measured on the stored bytes rather than taken from the announcement at init,
      // and it counts towards the church's used room.
      mediaOf(teamId).addRendition(itemId, rendition, { sha256, byteSize: sizeOf(object) });
      announce(teamId);
    });

    cloud.route(`GET /api/sync/media/{mediaId}/${rendition}/url`, (request) => {
      const { teamId, record } = mediaAsked(request);
      return { json: { url: storage.sign(request.url.origin, 'GET', keyOf(teamId, record.itemId)) } };
    });
  }
}

/** The finished bytes must be those that were announced, and really a picture or a video. */
function refuseOtherBytes(object: StoredObject, { sha256, size, kind }: MediaUploadRequest): void {
  // A wrong length is told apart from changed bytes, so the two get different codes.
  if (sizeOf(object) !== size) throw new Refusal(422, 'SIZE_MISMATCH');
  if (sha256Of(object) !== sha256) throw new Refusal(422, 'CONTENT_HASH_MISMATCH');

  // The object is a sequence of chunks, and the kind is judged from the first. An object without
  // chunks gives an empty array, so the sniffer still gets bytes to look at.
  const [head = new Uint8Array()] = object;
  const isVideo = sniffMediaKind(head, { allowWebm: true }) === 'video';
  // Refuses in both directions: a video announced as an image, and bytes not recognised as video
  // that were announced as one.
  if (isVideo !== (kind === 'video')) throw new Refusal(422, 'WRONG_KIND');
}
