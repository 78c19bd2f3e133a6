import { SERVICE_PARTS, SERVICE_TIMES_MAX, type SERVICES_SCOPES } from '@cloud/sundayPosts';
import { isRecord } from '@shared/utils/isRecord';
import { addDays, WEEKDAYS, type Weekday, zonedParts } from '@shared/utils/zonedTime';
import { type CalendarDay, dateOfDay } from './calendarDay';

const EVENING_STARTS_AT_HOUR = 15;

type ServicePart = (typeof SERVICE_PARTS)[number];
export type ServicesScope = (typeof SERVICES_SCOPES)[number];

/** When the church meets. */
export interface ServiceTime {
  day: Weekday;
  part: ServicePart;
}

/** Offered until the church has said when it meets. */
const DEFAULT_SERVICE_TIMES: readonly ServiceTime[] = [{ day: 'sun', part: 'morning' }];

const isSameTime = (a: ServiceTime, b: ServiceTime) => a.day === b.day && a.part === b.part;

/** The valid times of a stored list, each once; null when there are none. */
export function parseServiceTimes(value: unknown): ServiceTime[] | null {
  const times: ServiceTime[] = [];
  for (const entry of Array.isArray(value) ? value : []) {
    const day = WEEKDAYS.find((name) => isRecord(entry) && entry.day === name);
    const part = SERVICE_PARTS.find((name) => isRecord(entry) && entry.part === name);
    if (day && part && !times.some((time) => isSameTime(time, { day, part }))) times.push({ day, part });
  }
  return times.length > 0 ? times.slice(0, SERVICE_TIMES_MAX) : null;
}

/** Null until the list of the scope in force has been set. */
export function serviceTimesFor(lists: {
  scope: ServicesScope;
  churchList: readonly ServiceTime[] | null;
  computerList: readonly ServiceTime[] | null;
}): readonly ServiceTime[] | null {
  return lists.scope === 'church' ? lists.churchList : lists.computerList;
}

export function serviceTimesInUse(times: readonly ServiceTime[] | null): readonly ServiceTime[] {
  return times?.length ? times : DEFAULT_SERVICE_TIMES;
}

function partOfDay(instantMs: number, timeZone: string | null): ServicePart {
  return zonedParts(instantMs, timeZone).hour >= EVENING_STARTS_AT_HOUR ? 'evening' : 'morning';
}

export function weekdayAt(instantMs: number, timeZone: string | null): Weekday {
  return addDays(zonedParts(instantMs, timeZone), 0).weekday;
}

function weekdayOfDay(day: CalendarDay): Weekday {
  return addDays(dateOfDay(day), 0).weekday;
}

/** The service that was held at a moment, or null when the church does not meet then. */
export function serviceTimeAt(
  instantMs: number,
  times: readonly ServiceTime[],
  timeZone: string | null,
): ServiceTime | null {
  const then = { day: weekdayAt(instantMs, timeZone), part: partOfDay(instantMs, timeZone) };
  return times.find((time) => isSameTime(time, then)) ?? null;
}

/** Whether one of its moments falls on a service time. Of some earlier services only the day is known. */
export function isOnServiceTimes(
  { moments, day }: { moments: readonly number[]; day: CalendarDay },
  times: readonly ServiceTime[],
  timeZone: string | null,
): boolean {
  return moments.length === 0
    ? times.some((time) => time.day === weekdayOfDay(day))
    : moments.some((moment) => serviceTimeAt(moment, times, timeZone) !== null);
}
