import { countOf } from '@shared/utils/countOf';
import { sleep } from '@shared/utils/sleep';
import { ackPhoneItems, type SeatHold } from '@/services/account/seat/seatApi';
import { saveService } from '@/services/saving/saveService';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notify } from '@/stores/notifications/notify';
import { inboxScope, scannedItemsInbox } from '@/stores/phone/phoneInbox';
import { keepThroughUndo } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { matchScannedItem, searchedSong } from '@/utils/phone/matchScannedItem';
import type { ScannedItem } from '@/utils/phone/phoneItems';
import { importScannedItem } from './importScannedItem';
import { whenServiceSettles } from './whenServiceSettles';

const UNDO_OFFER_MS = 12_000;
const LISTED_TITLES = 3;

const logger = createRendererLogger('TimelineImporter');

function titleList(items: readonly ScannedItem[]): string {
  const titles = items.slice(0, LISTED_TITLES).map(({ title }) => title || 'Untitled');
  const more = items.length - titles.length;
  return titles.join(', ') + (more > 0 ? ` +${more} more` : '');
}

/** Tells what has come from the phone, with a way back. It waits for the end of a show, and a warning also to be read. */
export function announceFromPhone(
  count: number,
  description: string,
  addedIds: readonly string[],
  type: 'success' | 'warning' = 'success',
): void {
  logger.info('Auto-added mobile items to the timeline', { count });

  notify(`Added ${countOf(count, 'item')} from mobile`, {
    type,
    id: 'mobile-auto-add',
    description,
    sticky: type === 'warning',
    duration: UNDO_OFFER_MS,
    mustBeSeen: true,
    action: {
      label: 'Undo',
      onClick() {
        for (const id of addedIds) useUnifiedStore.getState().timeline.removeSlide(id);
        logger.info('Undid auto-add', { count: addedIds.length });
      },
    },
  });
}

/** Adds what the church's phone has scanned for this seat to the service, each line once, in the printed order. */
export class ScannedItems {
  private readonly scope: string;
  private readonly seen = new Set<string>();
  private adding = Promise.resolve();
  private isStopped = false;

  constructor(private readonly hold: Pick<SeatHold, 'teamId' | 'seatId'>) {
    this.scope = inboxScope(hold.teamId, hold.seatId);
  }

  /** Takes the whole list of the seat, whenever it changes. */
  receive(items: readonly ScannedItem[]): void {
    scannedItemsInbox.prune(
      this.scope,
      items.map(({ id }) => id),
    );
    const fresh = items
      .filter(({ id }) => !this.seen.has(id) && !scannedItemsInbox.isHandled(this.scope, id))
      .toSorted((a, b) => a.order - b.order);
    if (fresh.length === 0) return;

    for (const { id } of fresh) this.seen.add(id);
    this.adding = this.adding
      .then(() => this.add(fresh))
      .catch((error: unknown) => {
        reportLabelledError('TimelineImporter.autoAdd', error);
        notify.error('Could not add the scanned schedule', {
          sticky: true,
          description: "Couldn't import from your phone. Try the scan again.",
        });
      });
  }

  /** A list that is not yet in the service whole is offered again to whoever has the seat next. */
  stop(): void {
    this.isStopped = true;
  }

  private async add(items: readonly ScannedItem[]): Promise<void> {
    await Promise.all([whenServiceSettles(), SongLibraryClient.whenReady()]);
    const songs = SongLibraryClient.getVisibleSongs().map(searchedSong);
    const added = [];
    const failed = [];

    for (const item of items) {
      // Comparing a title with thousands of songs takes a while, and a slide change must not wait for a whole list.
      await sleep(0);
      if (this.isStopped) return;

      const match = matchScannedItem(item, songs);
      const id = await importScannedItem(match, item.title, () => this.isStopped).catch((error: unknown) => {
        reportLabelledError('importMatchedItems', error);
      });
      if (id) keepThroughUndo([id]);
      if (this.isStopped) return;
      if (id) added.push({ item, id });
      else failed.push(item);
    }

    const handled = [...added.map(({ item }) => item), ...failed];
    if (await saveService()) {
      for (const { id } of handled) scannedItemsInbox.markHandled(this.scope, id);
      ackPhoneItems('timeline', this.hold, handled).catch(() => {});
    }

    const problem = failed.length > 0 ? `Couldn't add: ${titleList(failed)}.` : '';
    if (added.length > 0) {
      const titles = titleList(added.map(({ item }) => item));
      const addedIds = added.map(({ id }) => id);
      if (problem) announceFromPhone(added.length, `${titles}. ${problem}`, addedIds, 'warning');
      else announceFromPhone(added.length, titles, addedIds);
    } else if (problem) {
      notify.warning(`${countOf(failed.length, 'scanned item')} couldn't be added`, {
        sticky: true,
        description: problem,
      });
    }
  }
}
