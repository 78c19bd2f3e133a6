import { validDisplaySettings } from '@shared/media/displaySettings';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { backoffFor } from '../../ledger/outboxBackoff';
import type { SyncError } from '../../transport/syncError';
import { followDisplay } from '../cloudList/applyCloudRow';
import type { MediaContext } from '../engine/MediaContext';

type QueuedDisplay = ReturnType<MediaContext['displayOutbox']['takeNextBatch']>[number];

/** Sends how files are shown and what they are called. Each request is small, so none waits for a show to end. */
export async function sendDisplay(ctx: MediaContext): Promise<void> {
  for (;;) {
    const [row] = ctx.displayOutbox.takeNextBatch(1);
    if (!row) return;

    if (await sendOne(ctx, row)) ctx.displayOutbox.removeDelivered([row]);
    else ctx.displayOutbox.bumpAttempts([row], backoffFor);
  }
}

/** False when it is to be tried again. */
async function sendOne(ctx: MediaContext, { payload, dedupKey }: QueuedDisplay): Promise<boolean> {
  if (!payload) return true;
  const { localId, onlyIfUnset } = payload;
  const { transport, teamId, state, library, cloud, displayOutbox } = ctx;
  const local = library.index.get(localId);
  const mediaId = state.getByLocalId('media', localId)?.itemId;
  // What has not gone up yet takes its settings along when it does.
  if (!local || !mediaId) return true;

  const answer = await transport.setMediaDisplay({
    teamId,
    mediaId,
    ...withoutUndefined({
      rotation: local.rotation ?? undefined,
      aspectBehavior: local.aspectBehavior ?? undefined,
      name: local.name || undefined,
      onlyIfUnset: onlyIfUnset || undefined,
    }),
  });
  // The operator may have gone on meanwhile.
  const isOvertaken = displayOutbox.peekByCoalesceKey(localId)?.dedupKey !== dedupKey;

  if (answer.ok) {
    ctx.waitingDisplays.delete(localId);
    const { name, ...settings } = answer.data;
    const stored = { localId, display: validDisplaySettings(settings), title: name ?? '' };
    if (onlyIfUnset && !isOvertaken) await followDisplay(ctx, stored, local);
    return true;
  }

  if (answer.error.kind === 'forbidden') {
    ctx.notices.roleRefused += 1;
    const item = cloud.find(localId);
    if (item && !isOvertaken) await followDisplay(ctx, item, local);
  }
  return !mayPass(answer.error);
}

function mayPass({ kind, retryable }: SyncError): boolean {
  return retryable || kind === 'paused' || kind === 'denied' || kind === 'auth';
}
