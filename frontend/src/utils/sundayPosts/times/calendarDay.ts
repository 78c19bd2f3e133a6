import { addDays, type LocalDate, zonedParts } from '@shared/utils/zonedTime';

/** "YYYY-MM-DD" in the church's time zone. Days compare as texts. */
export type CalendarDay = string;

const DAY = /^(\d{4})-(\d{2})-(\d{2})$/;

const twoDigits = (part: number) => String(part).padStart(2, '0');

export function dayOfDate({ year, month, day }: LocalDate): CalendarDay {
  return `${String(year).padStart(4, '0')}-${twoDigits(month)}-${twoDigits(day)}`;
}

export function dayAt(instantMs: number, timeZone: string | null): CalendarDay {
  return dayOfDate(zonedParts(instantMs, timeZone));
}

export function dateOfDay(text: CalendarDay): LocalDate {
  const [, year, month, day] = DAY.exec(text) ?? [];
  return { year: Number(year), month: Number(month), day: Number(day) };
}

/** Whether the text names a day that exists. */
export function isCalendarDay(text: string): boolean {
  return DAY.test(text) && dayOfDate(addDays(dateOfDay(text), 0)) === text;
}
