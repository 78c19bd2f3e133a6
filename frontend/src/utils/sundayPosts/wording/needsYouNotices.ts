/*
 * Puts the one thing that needs a person into a sentence and the label of a button. The kind of
 * the item picks the wording, and days and times are written in the given time zone. Where a day
 * or time that the case asks for cannot be formatted, the result is null, so no sentence with a
 * gap is shown.
 */
import { dayAt } from '../times/calendarDay';
import { formatPostDay, formatPostTime } from './postWording';
import type { NeedsYou } from './whatNeedsYou';

export interface NeedsYouNotice {
  sentence: string;
  /**
   * Null where pressing would not help, as for noPosts when the posts cannot be made now.
   */
  button: string | null;
}

const notice = (sentence: string, button: string | null) => ({ sentence, button });

/** How the one thing that a person has to see to is put. Null when its time cannot be written. */
export function needsYouNoticeOf(
  item: NeedsYou,
  timeZone: string | null,
  nowMs: number,
): NeedsYouNotice | null {
  switch (item.kind) {
    case 'paused':
      return notice(
        item.sendingNow
          ? 'Posts are paused. A post that had already started may still go out. Nothing else will until you resume.'
          : 'Posts are paused. Nothing goes out until you resume.',
        'Resume posts',
      );
    case 'removed': {
      const day = formatPostDay(item.removedAt, timeZone);
      return day
        ? notice(
            `Your Facebook connection was removed on ${day}. Connect again to keep posting.`,
            'Connect again',
          )
        : null;
    }
    case 'reconnect':
      return notice(`${item.accountName} needs reconnecting, so posts can't go out to it.`, 'Reconnect');
    case 'failed':
    case 'held': {
      // Failed and held share this check: without a readable dueAt there is no notice, even for a
      // count above 1, whose sentence leaves the day out.
      const day = formatPostDay(item.dueAt, timeZone);
      if (!day) return null;
      if (item.kind === 'held')
        return notice(
          item.count > 1 ? `${item.count} posts need a new time.` : `A post for ${day} needs a new time.`,
          'Show me',
        );
      const sentence =
        item.count > 1 ? `${item.count} posts didn't go out this week.` : `A post didn't go out on ${day}.`;
      return notice(sentence, 'Show me');
    }
    case 'late': {
      const time = formatPostTime(item.dueAt, timeZone);
      if (!time) return null;
      // Both days are taken in the same time zone. A post due at 18:00 UTC on March 1 and seen on
      // March 2 gets the day added; seen later on March 1 it gets the time alone.
      const isToday = dayAt(Date.parse(item.dueAt), timeZone) === dayAt(nowMs, timeZone);
      const when = isToday ? time : `${time} on ${formatPostDay(item.dueAt, timeZone)}`;
      return notice(`A post that was due at ${when} hasn't gone out yet.`, 'Check again');
    }
    case 'noAccount':
      return notice('Approved posts go out once Facebook or Instagram is connected.', 'Connect');
    case 'noPosts':
      return notice(item.sentence, item.canMakeNow ? 'Make posts' : null);
  }
}
