export const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;
export type Weekday = (typeof WEEKDAYS)[number];

export interface LocalDate {
  year: number;
  /** From 1. */
  month: number;
  day: number;
}

export interface ZonedParts extends LocalDate {
  hour: number;
  minute: number;
  /** The English name. */
  weekday: string;
}

const formats = new Map<string | null, Intl.DateTimeFormat>();

/** An unknown zone counts as this computer's own. */
function formatOf(timeZone: string | null): Intl.DateTimeFormat {
  const known = formats.get(timeZone);
  if (known) return known;

  const parts = {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
  } as const;
  const format = (zone?: string) =>
    new Intl.DateTimeFormat('en-US', { ...parts, weekday: 'long', hourCycle: 'h23', timeZone: zone });
  let made: Intl.DateTimeFormat;
  try {
    made = format(timeZone ?? undefined);
  } catch {
    made = format();
  }
  formats.set(timeZone, made);
  return made;
}

/** What the clock and the calendar of a place show at a moment. */
export function zonedParts(instantMs: number, timeZone: string | null): ZonedParts {
  const shown = Object.fromEntries(
    formatOf(timeZone)
      .formatToParts(instantMs)
      .map(({ type, value }) => [type, value]),
  );
  return {
    year: Number(shown.year),
    month: Number(shown.month),
    day: Number(shown.day),
    hour: Number(shown.hour),
    minute: Number(shown.minute),
    weekday: shown.weekday ?? '',
  };
}

/**
 * The moment at which the clock of a place shows this time. A time that a clock change skips gives a moment at which
 * it shows another, so whoever needs the exact time must read it back.
 */
export function zonedWallTimeToUtc(
  { year, month, day }: LocalDate,
  hour: number,
  minute: number,
  timeZone: string | null,
): number {
  const wanted = Date.UTC(year, month - 1, day, hour, minute);
  const shownAt = (instantMs: number) => {
    const shown = zonedParts(instantMs, timeZone);
    return Date.UTC(shown.year, shown.month - 1, shown.day, shown.hour, shown.minute);
  };

  // The first step may cross a clock change, which the second makes good.
  const near = wanted + (wanted - shownAt(wanted));
  return near + (wanted - shownAt(near));
}

/** The date so many days later, whatever its month. */
export function addDays({ year, month, day }: LocalDate, days: number): LocalDate & { weekday: Weekday } {
  const date = new Date(Date.UTC(year, month - 1, day + days));
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth() + 1,
    day: date.getUTCDate(),
    weekday: WEEKDAYS[date.getUTCDay()] ?? 'sun',
  };
}
