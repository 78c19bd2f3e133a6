import {
  type MediaDisplayRequest,
  type MediaFinalizeRequest,
  type MediaUploadRequest,
  mediaAddress,
  mediaDisplayAnswer,
  mediaFinalizeAnswer,
  mediaUploadAnswer,
  renditionUploadAnswer,
} from '@cloud/sync/media';
import { z } from 'zod';
import { putMediaPart } from './putMediaPart';
import { countingTransfers, readAnswer, type SyncApi, withQuery } from './requests';

const MEDIA = '/api/sync/media';

/** The smaller copies of a file: its picture, and of a video the copy for playing. */
export type MediaRendition = 'thumb' | 'proxy';

interface OneMedia {
  teamId: string;
  mediaId: string;
}

/** The team's photos and videos. Their bytes go straight to object storage, at addresses that are never logged. */
export function createMediaTransport(client: SyncApi) {
  const api = countingTransfers(client);

  return {
    putMediaPart,

    /** Asked again for the same bytes, it answers the same upload with fresh addresses. */
    async initMediaUpload(request: MediaUploadRequest) {
      return readAnswer(await api.post(`${MEDIA}/init`, request), mediaUploadAnswer, {
        message: 'Media init failed',
      });
    },

    async finalizeMediaUpload(request: MediaFinalizeRequest) {
      // The server reads all of the file before it answers.
      const answer = await api.post(`${MEDIA}/finalize`, request, { timeoutMs: 120_000 });
      return readAnswer(answer, mediaFinalizeAnswer, { message: 'Media finalize failed' });
    },

    async abortMediaUpload(request: { teamId: string; uploadSessionId: string }) {
      return readAnswer(await api.post(`${MEDIA}/abort`, request), z.unknown(), {
        message: 'Media abort failed',
      });
    },

    async deleteMedia({ teamId, mediaId }: OneMedia) {
      const answer = await api.del(withQuery(mediaItemPath(mediaId), { teamId }));
      return readAnswer(answer, z.unknown(), { message: 'Media delete failed' });
    },

    async getMediaDownloadUrl({ teamId, mediaId }: OneMedia) {
      const answer = await api.get(withQuery(`${mediaItemPath(mediaId)}/url`, { teamId }));
      return readAnswer(answer, mediaAddress, { message: 'Media url fetch failed' });
    },

    async initMediaRendition({
      mediaId,
      rendition,
      ...request
    }: OneMedia & { rendition: MediaRendition; size: number }) {
      const answer = await api.post(`${mediaItemPath(mediaId)}/${rendition}/init`, request);
      return readAnswer(answer, renditionUploadAnswer, {
        message: `Media ${rendition} init failed`,
        throttled: true,
      });
    },

    /** `sha256` is that of the bytes just sent, by which other computers check what they fetch. */
    async finalizeMediaRendition({
      mediaId,
      rendition,
      ...request
    }: OneMedia & { rendition: MediaRendition; sha256: string }) {
      const answer = await api.post(`${mediaItemPath(mediaId)}/${rendition}/finalize`, request);
      return readAnswer(answer, z.unknown(), {
        message: `Media ${rendition} finalize failed`,
        throttled: true,
      });
    },

    async getMediaRenditionUrl({ teamId, mediaId, rendition }: OneMedia & { rendition: MediaRendition }) {
      const answer = await api.get(withQuery(`${mediaItemPath(mediaId)}/${rendition}/url`, { teamId }));
      return readAnswer(answer, mediaAddress, {
        message: `Media ${rendition} url fetch failed`,
        throttled: true,
      });
    },

    /** Changes only what is given. */
    async setMediaDisplay({ mediaId, ...request }: MediaDisplayRequest & { mediaId: string }) {
      const answer = await api.post(`${mediaItemPath(mediaId)}/display`, request);
      return readAnswer(answer, mediaDisplayAnswer, { message: 'Media display set failed', throttled: true });
    },
  };
}

export type MediaTransport = ReturnType<typeof createMediaTransport>;

function mediaItemPath(mediaId: string): string {
  return `${MEDIA}/${encodeURIComponent(mediaId)}`;
}
