import { ackPhoneItems, type SeatHold } from '@/services/account/seat/seatApi';
import { getServerNow } from '@/services/account/seat/serverClock';
import type { CloudDocument } from '@/services/cloud/CloudDb';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { serveMidiToPhone } from '@/services/midi/phone/serveMidiToPhone';
import { inboxScope, scannedItemsInbox, sermonCapturesInbox } from '@/stores/phone/phoneInbox';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { isExpired, readScannedItem, readSermonCapture } from '@/utils/phone/phoneItems';
import { ScannedItems } from './addScannedItems';
import { SermonCaptures } from './addSermonCaptures';
import { publishToPhone } from './publishToPhone';

interface Feed<Item> {
  kind: 'timeline' | 'captures';
  inbox: typeof scannedItemsInbox;
  orderBy: string;
  errorLabel: string;
  read(id: string, fields: Record<string, unknown>): Item | null;
  onItems(items: Item[]): void;
}

const logger = createRendererLogger('PhoneFeeds');

/** Follows what a phone leaves for this computer. */
function followFeed<Item>(
  hold: Pick<SeatHold, 'teamId' | 'seatId'>,
  { kind, inbox, orderBy, errorLabel, read, onItems }: Feed<Item>,
) {
  const path = `teams/${hold.teamId}/seats/${hold.seatId}/${kind}`;
  let inCloud: CloudDocument[] = [];
  let isStopped = false;
  let stopWatching = () => {};
  const report = (error: unknown) => reportLabelledError(errorLabel, error);

  function receive(documents: CloudDocument[]): void {
    inCloud = documents;
    const now = getServerNow();
    const current = documents.filter(({ data }) => data && !isExpired(data, now));
    const skipped = documents.length - current.length;
    if (skipped > 0) logger.debug('Skipped expired items from the phone', { path, skipped });

    onItems(current.flatMap(({ id, data }) => (data && read(id, data)) ?? []));
  }

  getCloudDb()
    .then((db) => {
      if (!isStopped)
        stopWatching = db.watchCollection({ path, orderBy }, { onPayload: receive, onError: report });
    })
    .catch(report);

  return {
    /** Says again what was taken, which the cloud has not heard: the seat's next computer would add it once more. */
    retry(): void {
      const taken = inCloud.filter(({ id }) => inbox.isHandled(inboxScope(hold.teamId, hold.seatId), id));
      if (taken.length > 0) ackPhoneItems(kind, hold, taken).catch(report);
    },
    stop(): void {
      isStopped = true;
      stopWatching();
    },
  };
}

/** Works with the phone of this seat: takes what it has scanned, and tells it what is here. */
export function followPhone(hold: Pick<SeatHold, 'teamId' | 'seatId'>, userId: string) {
  const scanned = new ScannedItems(hold);
  const captures = new SermonCaptures(hold);

  const feeds = [
    followFeed(hold, {
      kind: 'timeline',
      inbox: scannedItemsInbox,
      orderBy: 'order',
      errorLabel: 'TimelineListener.onSnapshot',
      read: readScannedItem,
      onItems: (items) => scanned.receive(items),
    }),
    followFeed(hold, {
      kind: 'captures',
      inbox: sermonCapturesInbox,
      orderBy: 'createdAt',
      errorLabel: 'CapturesListener.onSnapshot',
      read: readSermonCapture,
      onItems: (items) => void captures.receive(items),
    }),
  ];
  const published = publishToPhone(hold, userId);
  const midi = serveMidiToPhone(hold);

  return {
    /** This computer is known to have its seat, so the phone is told what it could not be told before. */
    retry(): void {
      for (const feed of feeds) feed.retry();
      published.retry();
      midi.retry();
    },
    /** The seat may be another computer's until the next `retry`. */
    wait: midi.wait,
    /** Settles once nothing of this computer is left with the phone. */
    async stop(end: { hasClaim: boolean }): Promise<void> {
      for (const feed of feeds) feed.stop();
      scanned.stop();
      captures.stop();
      await Promise.all([midi.stop(end), published.stop(end)]);
    },
  };
}
