import { z } from 'zod';

const MINUTE_MS = 60_000;

/** A projector or a computer behind it may restart in the middle of a service. */
const SCREENS_GONE_LIMIT_MS = 5 * MINUTE_MS;

/** Many sermons have no slides, and some booths never close their screens. */
const NOTHING_SHOWN_LIMIT_MS = 120 * MINUTE_MS;

/** What is known of the latest show. The times are the wall clock's, so that another page or process can go on from them. */
export const showSchema = z.object({
  /** When somebody last showed a slide: the operator, a controller or AutoPilot, but not a loop's own step. */
  shownAt: z.number(),
  /** When the last audience or stream screen closed. Null while one is open. */
  screensClosedAt: z.number().nullable(),
});

export type Show = z.output<typeof showSchema>;

/**
 * Whether a service is in its middle. Ask this before anything that could surprise an operator or a congregation; whether
 * something can be seen on the screens at this moment is another question.
 */
export function isShowUnderWay(show: Show | null, now: number): show is Show {
  if (!show) return false;

  const { shownAt, screensClosedAt } = show;
  return (
    isWithin(NOTHING_SHOWN_LIMIT_MS, shownAt, now) &&
    (screensClosedAt === null || isWithin(SCREENS_GONE_LIMIT_MS, screensClosedAt, now))
  );
}

/** A clock that is set back must not keep a show going for longer than one that is set forward. */
function isWithin(limitMs: number, then: number, now: number): boolean {
  return Math.abs(now - then) < limitMs;
}

/** Somebody has shown a slide. Without an open screen there is no show that it could begin. */
export function showAfterSlide(show: Show | null, hasScreen: boolean, now: number): Show | null {
  if (hasScreen) return { shownAt: now, screensClosedAt: null };
  return isShowUnderWay(show, now) ? { ...show, shownAt: now } : null;
}

/**
 * The first screen has opened, or the last one has closed. One that opens on a slide begins a show; one that comes back
 * in the middle of a show is no sign that anybody is there.
 */
export function showAfterScreens(
  show: Show | null,
  { hasScreen, hasSlide }: { hasScreen: boolean; hasSlide: boolean },
  now: number,
): Show | null {
  if (isShowUnderWay(show, now)) {
    return { ...show, screensClosedAt: hasScreen ? null : (show.screensClosedAt ?? now) };
  }
  return hasScreen && hasSlide ? { shownAt: now, screensClosedAt: null } : null;
}
