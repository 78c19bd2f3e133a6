import { LIVE_TIMELINE_DOCUMENTS, type SeatHashKey } from '@cloud/seats';
import { isGroup } from '@shared/timeline/queries';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { withTimeout } from '@shared/utils/withTimeout';
import { shallow } from 'zustand/shallow';
import { ensureSeatHashKey, type SeatHold } from '@/services/account/seat/seatApi';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { autopilotContextOf } from '@/utils/autopilot/autopilotContext';
import { reportLabelledError } from '@/utils/errorReporting';
import { takeFitting } from '@/utils/phone/takeFitting';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import { SeatDocument } from './SeatDocument';

const EDIT_DELAY_MS = 500;
const LIBRARY_DELAY_MS = 800;

/** The cloud keeps no document above 1 MiB. */
const MAX_LIST_BYTES = 900_000;
/** Of one document: the verses that are likely to be read, and the service's slides, whose codes take the most room. */
const MAX_HINT_BYTES = 0.2 * MAX_LIST_BYTES;
const MAX_SLIDE_BYTES = MAX_LIST_BYTES - MAX_HINT_BYTES;

const CLEAR_LIMIT_MS = 1500;

const timeline = () => useUnifiedStore.getState().timeline;

/** The service as the phone lists it. */
function listService() {
  const { timelineOrder, groups, slides } = timeline();

  return timelineOrder.flatMap((id, order) => {
    const item = groups.get(id) ?? slides.get(id);
    const type = item && (isGroup(item) ? item.kind.toLowerCase() : item.kind);
    return item ? { type, title: timelineItemDisplayTitle(item), order } : [];
  });
}

function listSongs() {
  const songs = SongLibraryClient.getVisibleSongs().map(({ id, title, artist }) =>
    withoutUndefined({ id, title, artist: artist || undefined }),
  );
  return takeFitting(songs, MAX_LIST_BYTES);
}

/**
 * Tells the seat's phone what is in the service and the song library, so that it can compare a scan with them. A phone
 * that listens gets the service's words too, but only as codes.
 */
export function publishToPhone({ teamId, seatId }: Pick<SeatHold, 'teamId' | 'seatId'>, userId: string) {
  const seatPath = `teams/${teamId}/seats/${seatId}`;
  const servicePaths = Object.values(LIVE_TIMELINE_DOCUMENTS).map(
    (name) => `${seatPath}/liveTimeline/${name}`,
  );
  let hashKey: SeatHashKey | null = null;

  const items = new SeatDocument({
    path: `${seatPath}/liveTimeline/${LIVE_TIMELINE_DOCUMENTS.items}`,
    userId,
    delayMs: EDIT_DELAY_MS,
    errorLabel: 'DesktopTimelinePublisher.publish',
    read: listService,
    toFields: (list) => ({ items: list }),
  });

  const codes = new SeatDocument({
    path: `${seatPath}/liveTimeline/${LIVE_TIMELINE_DOCUMENTS.codes}`,
    userId,
    delayMs: EDIT_DELAY_MS,
    errorLabel: 'DesktopTimelinePublisher.publishCodes',
    read: () => autopilotContextOf(timeline()),
    async toFields(context) {
      hashKey ??= await ensureSeatHashKey(seatId);
      const reply = await window.aiAPI.encodeTimelineCodes({ ...context, ...hashKey });
      if (!reply.ok) throw new Error(reply.error);
      if (!reply.enabled) return null;

      const { slides, hints, hashKeyId, hashFormatVersion } = reply;
      return {
        slides: takeFitting(slides, MAX_SLIDE_BYTES),
        hints: takeFitting(hints, MAX_HINT_BYTES),
        hashKeyId,
        hashFormatVersion,
      };
    },
  });

  const songs = new SeatDocument({
    path: `${seatPath}/library/catalog`,
    userId,
    delayMs: LIBRARY_DELAY_MS,
    errorLabel: 'LibraryCatalogPublisher.publish',
    read: listSongs,
    toFields: (list) => ({ songs: list, count: list.length }),
  });

  const publishService = () => {
    items.schedule();
    codes.schedule();
  };
  const subscriptions = [
    useUnifiedStore.subscribe(
      ({ timeline: { slides, groups, timelineOrder } }) => [slides, groups, timelineOrder],
      publishService,
      { equalityFn: shallow },
    ),
    SongLibraryClient.subscribe(songs.schedule),
  ];
  publishService();
  songs.schedule();

  return {
    /** Tells what could not be told before. Only for a computer that is known to have its seat still. */
    retry(): void {
      for (const document of [items, codes, songs]) document.retry();
    },

    /**
     * With the claim on the seat, its service is taken back from the phone. It is nobody else's yet. Settles once that is
     * done, or takes too long.
     */
    async stop({ hasClaim }: { hasClaim: boolean }): Promise<void> {
      for (const unsubscribe of subscriptions) unsubscribe();
      const [, ...lastWrites] = [songs, items, codes].map((document) => document.stop());
      if (!hasClaim || !useOnlineStatusStore.getState().isOnline) return;

      let isLate = false;
      async function clearService(): Promise<void> {
        const db = await getCloudDb();
        // What is still on its way would stay.
        await Promise.all(lastWrites);
        if (!isLate) await db.deleteDocuments(servicePaths);
      }
      try {
        await withTimeout(clearService(), CLEAR_LIMIT_MS);
      } catch (error) {
        isLate = true;
        reportLabelledError('DesktopTimelinePublisher.clear', error);
      }
    },
  };
}
