/*
 * Answers what is here, missing or on its way by setting the cloud's list against the folders on
 * disk. Each report takes a fresh snapshot of the disk, and a file counts as missing only if the
 * snapshot says this computer lacks it. While the cloud list is incomplete, an absent file can't
 * be called unavailable yet, so the reports mark it as pending or being checked instead. The
 * constants give the same shapes with nothing counted, for when media sync is disabled.
 */
import type { MediaLocalSupply } from '@backend/services/media/access/cloudSupply';
import type { CloudOnlyMedia, MediaLibraryTotals, MediaReadiness } from '@shared/sync/media';
import { isIncomingRow } from '../../ledger/librarySyncRow';
import type { CloudMedia } from '../cloudList/CloudMedia';
import { keptFreeBytesOf, readDiskRoom } from '../download/diskRoom';
import { isWithoutRoom } from '../download/receiveWanted';
import type { MediaContext } from './MediaContext';
import { readMediaOnDisk } from './mediaOnDisk';

export const DISABLED_MEDIA_READINESS_REPORT: MediaReadiness = {
  enabled: false,
  missingCount: 0,
  missing: [],
  missingBytes: 0,
  withoutRoomCount: 0,
  unavailableIds: [],
  cloudListPending: false,
};

export const DISABLED_MEDIA_LIBRARY_TOTALS: MediaLibraryTotals = {
  enabled: false,
  totalBytes: 0,
  totalCount: 0,
  missingBytes: 0,
  missingCount: 0,
  room: null,
};

export const DISABLED_MEDIA_CLOUD_ONLY_LIST: CloudOnlyMedia = { enabled: false, items: [] };

/** What the service still needs, and what can be found nowhere. */
export function reportReadiness(ctx: MediaContext): MediaReadiness {
  const { cloud } = ctx;
  const { isHere, lacks } = readMediaOnDisk(ctx);
  const absent = ctx.needs.readServiceIds().filter((id) => !isHere(id));
  // An id that the cloud list doesn't know drops out here and can only turn up in unavailableIds.
  // The Set keeps an item from being counted twice when two ids lead to the same object.
  const missing = [...new Set(absent.flatMap((id) => cloud.find(id) ?? []))].filter(lacks);
  // False for an item that is neither here nor lacking: one in the trash whose delete is still
  // leaving the cloud. A service that uses it gets its id in unavailableIds, though the cloud
  // still lists it.
  const isAvailable = (item: CloudMedia | undefined) => item && (isHere(item.localId) || lacks(item));

  return {
    enabled: true,
    missingCount: missing.length,
    missing: missing.map(summaryOf),
    missingBytes: sizeOf(missing),
    withoutRoomCount: missing.filter(({ localId }) => isWithoutRoom(ctx, localId)).length,
    unavailableIds: cloud.isComplete ? absent.filter((id) => !isAvailable(cloud.find(id))) : [],
    cloudListPending: !cloud.isComplete,
  };
}

export function reportTotals(ctx: MediaContext): MediaLibraryTotals {
  const items = ctx.cloud.list();
  // The snapshot is made once, before the filter starts, so the folders are not read again for
  // each item.
  const missing = items.filter(readMediaOnDisk(ctx).lacks);
  const room = readDiskRoom(ctx.library.root);

  return {
    enabled: true,
    totalBytes: sizeOf(items),
    totalCount: items.length,
    missingBytes: sizeOf(missing),
    missingCount: missing.length,
    room: room && {
      freeBytes: room.freeBytes,
      keptFreeBytes: keptFreeBytesOf(room, { isUrgent: false }),
    },
  };
}

/** Edited copies are in no list. */
export function listCloudOnly(ctx: MediaContext, requested: ReadonlySet<string>): CloudOnlyMedia {
  // Two kinds of id meet here: what was requested is known by its cloud item id, what the ledger
  // expects by its local id.
  const coming = new Set(
    ctx.state
      .listStandings()
      .filter((row) => row.state === 'dirty' && isIncomingRow(row))
      .map(({ localId }) => localId),
  );
  const isComing = ({ itemId, localId }: CloudMedia) => requested.has(itemId) || coming.has(localId);
  const items = listAbsent(ctx).filter(({ derivedFrom }) => !derivedFrom);

  return {
    enabled: true,
    items: items.map((item) => ({
      ...summaryOf(item),
      localId: item.localId,
      isComing: isComing(item),
    })),
  };
}

export function reportLocalSupply(ctx: MediaContext): MediaLocalSupply {
  const { cloud } = ctx;
  const { isHere } = readMediaOnDisk(ctx);

  return {
    running: true,
    online: ctx.isOnline(),
    incomingLocalIds: listAbsent(ctx).map(({ localId }) => localId),
    checkingIds: cloud.isComplete ? [] : ctx.needs.readServiceIds().filter((id) => !isHere(id)),
    listComplete: cloud.isComplete,
  };
}

function listAbsent(ctx: MediaContext): CloudMedia[] {
  return ctx.cloud.list().filter(readMediaOnDisk(ctx).lacks);
}

/**
 * The id given out is that of the cloud item, so a caller that needs the local id must add it, as
 * listCloudOnly does.
 */
function summaryOf({ itemId: id, title, byteSize }: CloudMedia) {
  return { id, title, byteSize };
}

function sizeOf(items: readonly CloudMedia[]): number {
  return items.reduce((sum, { byteSize }) => sum + byteSize, 0);
}
