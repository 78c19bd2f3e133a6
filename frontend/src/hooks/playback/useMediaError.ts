/*
 * Joins the retry logic for one file with its sync status and its entry in the media library. A
 * failed load is reported with the actions that may help. A missing file is tried again when its
 * library item changes or sync delivers it, so the surface recovers without the operator.
 */
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { useEffect, useEffectEvent } from 'react';
import { createFindFileAction, relinkFromFileDialog } from '@/services/playback/errors/relink';
import {
  canRelinkHelp,
  type ResourceErrorCode,
  type ResourceKind,
  type SuggestedAction,
} from '@/services/playback/errors/resourceError';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useIsAwaited, useMediaSyncStatus } from '../media/useMediaSyncStatus';
import { useResourceRetry } from './useResourceRetry';

/** The error state of a picture or video, with what the operator and the library can do about it. */
export function useMediaError(kind: ResourceKind, path: string, isPreview: boolean) {
  const mediaId = mediaIdFromLibraryRelPath(path);
  const status = useMediaSyncStatus(path);
  const { canDeliver, isDownloading, isSynced } = status;
  const isAwaited = useIsAwaited(status);
  const { error, reportError, retry, clearError, noteShown } = useResourceRetry({
    kind,
    resourceId: path,
    isOnScreen: !isPreview,
    suppressNotFoundToast: canDeliver,
  });

  // A file that is re-linked anywhere, or arrives by sync, comes back on every surface that missed it.
  const loadAgainIfBack = useEffectEvent(() => {
    // Only an item marked as broken holds the retry back; one that the store doesn't know is tried
    // too.
    if (mediaId && !useUnifiedStore.getState().media.getMediaById(mediaId)?.broken) retry();
  });
  const isMissing = error?.code === 'NOT_FOUND';

  useEffect(() => {
    // Subscribed only while the file is missing, and called only when the selected item changes.
    if (isMissing && mediaId)
      return useUnifiedStore.subscribe((state) => state.media.getMediaById(mediaId), loadAgainIfBack);
  }, [isMissing, mediaId]);

  // Covers a file whose arrival shows in the sync status. On mount with a file already synced,
  // there is no error yet to drop.
  useEffect(() => {
    if (isSynced) loadAgainIfBack();
  }, [isSynced]);

  function report(code: ResourceErrorCode, message: string): void {
    const retryAction: SuggestedAction = { type: 'retry', label: 'Retry', handler: retry };
    // The find action must come first, because the toast offers only the first action of the list.
    // Retry takes that place when the path has no media id or a re-link can't help.
    const findActions = mediaId && canRelinkHelp(code) ? [createFindFileAction(path, clearError)] : [];

    reportError({
      code,
      message,
      resourcePath: path,
      recoverable: code !== 'UNSUPPORTED',
      suggestedActions: [...findActions, retryAction],
    });
  }

  // Left undefined for a path without a media id, so callers can tell that there is nothing to
  // re-link.
  const relink = mediaId ? () => relinkFromFileDialog(path, clearError) : undefined;
  return { error, isAwaited, isDownloading, report, retry, relink, noteShown };
}

export type MediaErrorState = ReturnType<typeof useMediaError>;
