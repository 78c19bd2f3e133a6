/*
 * Turns sermon notes from the phone into a slide deck and places it on the timeline. `receive`
 * picks the newest unseen capture and runs a single loop, which passes one capture at a time
 * through `tryToAdd` to `add`: design, save the deck, place it, save the service, acknowledge.
 * Since the seat can change during the slow steps, `stop` sets a flag that is checked again after
 * designing and after saving the deck.
 */
import { errorFields } from '@shared/utils/errorName';
import { ackPhoneItems, type SeatHold } from '@/services/account/seat/seatApi';
import { saveService } from '@/services/saving/saveService';
import { deckLibraryItem } from '@/services/slides/deckTimelineSlides';
import { designDeck, saveDesignedDeck } from '@/services/slides/smartSlides/designDeck';
import { notify } from '@/stores/notifications/notify';
import { inboxScope, sermonCapturesInbox } from '@/stores/phone/phoneInbox';
import { keepThroughUndo } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import type { SermonCapture } from '@/utils/phone/phoneItems';
import { sermonPlace } from '@/utils/phone/sermonPlace';
import { announceFromPhone } from './addScannedItems';
import { whenServiceSettles } from './whenServiceSettles';

const TOAST_ID = 'sermon-from-phone';
const FAILED = "Couldn't make slides from those sermon notes";

const logger = createRendererLogger('CapturesListener');

/** Makes slides of the sermon notes that a phone captures for this seat, and puts them into the service. */
export class SermonCaptures {
  private readonly scope: string;
  /**
   * Covers this instance only. A failed capture stays in here and is not tried again, but it is
   * not marked as handled, so a later instance can take it.
   */
  private readonly seen = new Set<string>();
  private isWorking = false;
  /** Arrived while another was in the making. */
  private waiting: SermonCapture | undefined;
  private isStopped = false;

  constructor(private readonly hold: Pick<SeatHold, 'teamId' | 'seatId'>) {
    this.scope = inboxScope(hold.teamId, hold.seatId);
  }

  /** Takes the whole list of the seat, oldest first. Of several new captures, the last is what was meant. */
  async receive(captures: readonly SermonCapture[]): Promise<void> {
    const fresh = captures.filter(
      ({ id }) => !this.seen.has(id) && !sermonCapturesInbox.isHandled(this.scope, id),
    );
    const newest = fresh.at(-1);
    if (!newest) return;

    // Older captures count as seen too, though only the newest is made: of A, B and C arriving
    // together, A and B are passed over.
    for (const { id } of fresh) this.seen.add(id);
    logger.info(`Sermon capture received (${fresh.length} fresh)`);
    // Replaces a capture that was still waiting, so however many arrive during one deck, only the
    // last is made next.
    this.waiting = newest;
    if (this.isWorking) return;

    this.isWorking = true;
    while (this.waiting && !this.isStopped) {
      const capture = this.waiting;
      this.waiting = undefined;
      // Failures of `add` are caught inside. If one got out, `isWorking` would stay true and no
      // later capture would be started.
      await this.tryToAdd(capture);
    }
    this.isWorking = false;
  }

  /** What is still in the making is offered again to whoever has the seat next. */
  stop(): void {
    this.isStopped = true;
    notify.dismiss(TOAST_ID);
  }

  private async tryToAdd(capture: SermonCapture): Promise<void> {
    try {
      await this.add(capture);
    } catch (error) {
      // The seat has been left and the toast dismissed, so a late failure must not bring it back.
      if (this.isStopped) return;
      logger.error('Auto sermon deck failed', errorFields(error));
      notify.error(FAILED, { id: TOAST_ID });
    }
  }

  private async add(capture: SermonCapture): Promise<void> {
    await whenServiceSettles();
    notify.loading('Generating sermon slides…', { id: TOAST_ID });

    const designed = await designDeck(capture.sermonNotes);
    if (this.isStopped) return;
    if (designed.slides.length === 0) {
      notify.error(FAILED, { id: TOAST_ID });
      return;
    }

    // A title of nothing but spaces is trimmed to nothing and gives way to the designed one.
    const title = capture.title?.trim() || designed.title;
    const saved = await saveDesignedDeck({ ...designed, title });
    // By now the service can be another seat's.
    if (this.isStopped) return;

    const deck = deckLibraryItem(saved);
    if (deck.type !== 'GROUP') throw new Error('The deck has no slides');

    // Read only now, because the timeline may have changed while the deck was being made.
    const { timeline } = useUnifiedStore.getState();
    const { presetId, children } = deck.groupData;
    const request = { groupId: deck.id, title, presetId, children };
    const addedId = await timeline.createSermonGroup(request, sermonPlace(timeline, capture.placement));
    // Without a place the capture is neither marked as handled nor acknowledged.
    if (!addedId) {
      notify.dismiss(TOAST_ID);
      logger.info('Auto sermon deck not placed: no room on the timeline');
      return;
    }

    keepThroughUndo([addedId]);
    // Only a saved service may settle the capture. Acknowledged earlier, the notes could be lost
    // in a crash before the save. A failed acknowledgement can be ignored here, as the feed's
    // `retry` repeats it for handled captures.
    if (await saveService()) {
      sermonCapturesInbox.markHandled(this.scope, capture.id);
      ackPhoneItems('captures', this.hold, [capture]).catch(() => {});
    }
    notify.success('Sermon slides added to your timeline', { id: TOAST_ID });
    announceFromPhone(1, title, [addedId]);
  }
}
