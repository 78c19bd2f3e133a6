import { LIVE_TIMELINE_DOCUMENTS, type SeatHashKey } from '@cloud/seats';
import { isGroup } from '@shared/timeline/queries';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { shallow } from 'zustand/shallow';
import { ensureSeatHashKey, type SeatHold } from '@/services/account/seat/seatApi';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { autopilotContextOf } from '@/utils/autopilot/autopilotContext';
import { reportLabelledError } from '@/utils/errorReporting';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import { SeatDocument } from './SeatDocument';

const EDIT_DELAY_MS = 500;
const LIBRARY_DELAY_MS = 800;

/** The cloud keeps no document above 1 MiB. */
const MAX_CATALOG_CHARACTERS = 900_000;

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
  let room = MAX_CATALOG_CHARACTERS;

  return SongLibraryClient.getVisibleSongs()
    .map(({ id, title, artist }) => withoutUndefined({ id, title, artist: artist || undefined }))
    .filter((song) => {
      room -= JSON.stringify(song).length;
      return room > 0;
    });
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
      return { slides, hints, hashKeyId, hashFormatVersion };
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
  const publishAll = () => {
    publishService();
    songs.schedule();
  };

  const subscriptions = [
    useUnifiedStore.subscribe(
      ({ timeline: { slides, groups, timelineOrder } }) => [slides, groups, timelineOrder],
      publishService,
      { equalityFn: shallow },
    ),
    SongLibraryClient.subscribe(songs.schedule),
  ];
  publishAll();

  return {
    /** Writes what could not be written before. */
    retry: publishAll,

    /** With the claim on the seat, its service is taken back from the phone. It is nobody else's yet. */
    stop({ hasClaim }: { hasClaim: boolean }): void {
      for (const unsubscribe of subscriptions) unsubscribe();
      for (const document of [items, codes, songs]) document.stop();
      if (!hasClaim || !useOnlineStatusStore.getState().isOnline) return;

      getCloudDb()
        .then((db) => db.deleteDocuments(servicePaths))
        .catch((error) => reportLabelledError('DesktopTimelinePublisher.clear', error));
    },
  };
}
