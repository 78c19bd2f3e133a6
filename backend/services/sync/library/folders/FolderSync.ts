import type { MediaFolderStore } from '@backend/services/media/mediaFolders/MediaFolderStore';
import { createLogger } from '@backend/utils/logger';
import { type MediaFolderList, mediaFolderList } from '@cloud/sync/library';
import { applyFolderOps } from '@shared/mediaFolders/applyOps';
import { diffToOps } from '@shared/mediaFolders/diffToOps';
import { mergeThreeWay, rekeyUploaded, remapFirstSync, revertToBase } from '@shared/mediaFolders/merge';
import {
  type CloudFolderState,
  cloudMediaKey,
  EMPTY_CLOUD_FOLDER_STATE,
  type LocalFolderState,
  type MediaFolderOp,
} from '@shared/mediaFolders/types';
import { chunkFolderOps, cloudStateFromWire } from '@shared/mediaFolders/wire';
import { errorFields } from '@shared/utils/errorName';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import type { MediaIdLedger } from '../../../media/mediaFolders/MediaFolderService';
import { StaleContextError } from '../../onlyWhileCurrent';
import { noteCloudLibraryPaused, noteCloudLibraryWriteAccepted } from '../../status/syncHealth';
import type { SyncError } from '../../transport/syncError';
import type { EngineContext } from '../engine/EngineContext';

const logger = createLogger('librarySyncFolders');

const REPEATED_LOG_WINDOW_MS = 60_000;

/** The church's list as this computer last applied it, from which both sides' changes are told. */
export const FOLDERS_BASE_KEY = 'foldersBase';

/**
 * Keeps the media folders in step with the church's. There is no queue: what this computer changed is the difference
 * between its tables and the last agreed list. The tables are read after each request and written before the next, so a
 * folder that the operator makes meanwhile is merged and not lost.
 */
export class FolderSync {
  /** The church's list is full, or refuses this computer's changes for good. The next edit may put that right. */
  private isRefused = false;

  constructor(
    readonly store: MediaFolderStore,
    private readonly ledger: MediaIdLedger,
  ) {}

  noteLocalEdit(): void {
    this.isRefused = false;
  }

  /** The folders name the files of one church's cloud. */
  forgetTeam(): void {
    this.isRefused = false;
    this.store.clear();
  }

  /** Whether a file that was filed while it went up can now be filed for the church. */
  hasPlacementWaitingOnUpload(): boolean {
    return this.withCloudKeys().changed;
  }

  /**
   * `revision` is the one that a manifest named, or "unchanged" when the cloud had nothing new at all. False when a later
   * pass must try again.
   */
  async sync(ctx: EngineContext, revision: number | undefined | 'unchanged'): Promise<boolean> {
    try {
      return await this.step(ctx, revision);
    } catch (error) {
      if (error instanceof StaleContextError) throw error;
      const message = 'Folder sync step failed; keeping the local folders';
      logger.throttle('folders.step_threw', REPEATED_LOG_WINDOW_MS, 'error', message, errorFields(error));
      return false;
    }
  }

  private async step(ctx: EngineContext, revision: number | undefined | 'unchanged'): Promise<boolean> {
    const stored = ctx.state.getKv(FOLDERS_BASE_KEY);
    const base = mediaFolderList.safeParse(parseJsonRecord(stored)).data;

    // Without a list of its own, this computer cannot know whether the church has folders.
    if (revision === undefined || (revision === 'unchanged' && !base)) return true;
    if (base && (revision === 'unchanged' || revision === base.foldersRevision)) {
      this.store.replaceState(this.withCloudKeys().state);
      return this.pushChanges(ctx, base);
    }

    const answer = await ctx.transport.getMediaFolders({ teamId: ctx.teamId });
    if (!answer.ok) return false;

    const cloud = cloudStateFromWire(answer.data);
    const local = this.withCloudKeys().state;
    const agreed = base && cloudStateFromWire(base);
    const merged = agreed
      ? mergeThreeWay(agreed, remapFirstSync(local, cloud, agreed), cloud)
      : firstMerge(local, cloud, { isBaseLost: Boolean(stored) });
    this.agree(ctx, merged, answer.data);
    return this.pushChanges(ctx, answer.data);
  }

  private withCloudKeys() {
    return rekeyUploaded(this.store.getState(), (localId) => this.ledger.mediaIdForLocal(localId));
  }

  private agree(ctx: EngineContext, state: LocalFolderState, list: MediaFolderList): void {
    this.store.replaceState(state);
    ctx.state.setKv(FOLDERS_BASE_KEY, JSON.stringify(list));
  }

  private async pushChanges(ctx: EngineContext, base: MediaFolderList): Promise<boolean> {
    const before = cloudStateFromWire(base);
    const ops = this.isRefused ? [] : diffToOps(this.store.getState(), before);
    const accepted: MediaFolderOp[] = [];
    let latest = base;
    let failure: SyncError | undefined;

    for (const chunk of chunkFolderOps(ops)) {
      const answer = await ctx.transport.pushMediaFolders({ teamId: ctx.teamId, ops: chunk });
      if (!answer.ok) {
        failure = answer.error;
        break;
      }
      latest = answer.data;
      accepted.push(...chunk);
    }

    if (accepted.length > 0) {
      // With the accepted changes in the base, one that the operator took back meanwhile still counts as a change.
      const agreed = applyFolderOps(before, accepted);
      this.agree(ctx, mergeThreeWay(agreed, this.store.getState(), cloudStateFromWire(latest)), latest);
      if (!failure) noteCloudLibraryWriteAccepted();
    }
    return failure === undefined || this.settleFailure(ctx, failure, latest);
  }

  private settleFailure(
    ctx: EngineContext,
    { kind, status, code }: SyncError,
    base: MediaFolderList,
  ): boolean {
    if (kind === 'forbidden') {
      this.store.replaceState(revertToBase(this.store.getState(), cloudStateFromWire(base)));
      ctx.notifier.markRoleRefused();
      return true;
    }
    if (status === 422 || status === 413) {
      this.isRefused = true;
      ctx.notifier.markFoldersRefused(code === 'FOLDER_LIMIT' ? 'limit' : 'other');
      return true;
    }
    if (kind === 'paused') noteCloudLibraryPaused();
    return false;
  }
}

function firstMerge(
  local: LocalFolderState,
  cloud: CloudFolderState,
  { isBaseLost }: { isBaseLost: boolean },
): LocalFolderState {
  const adopted = remapFirstSync(local, cloud);
  if (!isBaseLost) return mergeThreeWay(EMPTY_CLOUD_FOLDER_STATE, adopted, cloud);

  logger.warn('The stored folder base was unreadable; rebuilt it from the church list');
  return mergeThreeWay(cloud, alignToCloud(adopted, cloud), cloud);
}

/** The church's folders and places win; this computer adds only what the church lacks. */
function alignToCloud(local: LocalFolderState, cloud: CloudFolderState): LocalFolderState {
  const known = new Set(cloud.folders.map(({ folderId }) => folderId));
  const placed = [...cloud.placements].map(
    ([mediaId, folderId]) => [cloudMediaKey(mediaId), folderId] as const,
  );

  return {
    folders: [...cloud.folders, ...local.folders.filter(({ folderId }) => !known.has(folderId))],
    placements: new Map([...placed, ...local.placements]),
  };
}
