/*
 * Works out which seasons a calendar day belongs to, so that themed photos can be matched to it.
 * Easter and Advent are computed afresh from the year of the day asked about, and no state is
 * kept. Every range goes through one comparison that counts both of its ends.
 */
import { addDays, type LocalDate } from '@shared/utils/zonedTime';
import { dayOfDate } from '../times/calendarDay';
import type { BackgroundSeason } from './backgroundLabels';

// When a photo of a season may be shown. Days compare as texts.

const DAYS_AROUND_EASTER = 7;

/** In the Gregorian calendar. */
function easterSunday(year: number): LocalDate {
  const golden = year % 19;
  const century = Math.floor(year / 100);
  const moonShift =
    century - Math.floor(century / 4) - Math.floor((8 * century + 13) / 25) + 19 * golden + 15;
  const moon = moonShift % 30;
  // Counts days from 21 March to the full moon and caps them at 28: a 29 becomes 28, and a 28
  // becomes 27 when golden is above 10.
  const fullMoon =
    moon - Math.floor(moon / 28) * (1 - Math.floor(29 / (moon + 1)) * Math.floor((21 - golden) / 11));
  const weekday = (year + Math.floor(year / 4) + fullMoon + 2 - century + Math.floor(century / 4)) % 7;
  // 28 March is a week past the starting day, so stepping back by the weekday, 0 for Sunday, lands
  // on the Sunday after the full moon. For 2024, fullMoon is 4 and weekday 1, giving 31 March.
  return addDays({ year, month: 3, day: 28 }, fullMoon - weekday);
}

function firstSundayOfAdvent(year: number): LocalDate {
  const christmas = { year, month: 12, day: 25 };
  // The search starts one day before Christmas, so a Christmas on a Sunday yields 7 and not 0. In
  // 2022 that gives 18 December, and three weeks earlier is 27 November.
  const offset = Array.from({ length: 7 }, (_, days) => days + 1).find(
    (days) => addDays(christmas, -days).weekday === 'sun',
  );
  return addDays(christmas, -(offset ?? 0) - 21);
}

function isBetween(date: LocalDate, from: LocalDate, to: LocalDate): boolean {
  const day = dayOfDate(date);
  return day >= dayOfDate(from) && day <= dayOfDate(to);
}

function seasonOfMonth(month: number): BackgroundSeason {
  if (month >= 3 && month <= 5) return 'spring';
  if (month >= 6 && month <= 8) return 'summer';
  return month >= 9 && month <= 11 ? 'fall' : 'winter';
}

/** The season of the year, and Christmas or Easter while the church keeps it. */
export function seasonsOn(date: LocalDate): BackgroundSeason[] {
  const { year, month } = date;
  const easter = easterSunday(year);
  // The season of the year comes first in the list, and a feast is added to it without replacing
  // it.
  const seasons = [seasonOfMonth(month)];
  if (isBetween(date, firstSundayOfAdvent(year), { year, month: 12, day: 25 })) seasons.push('christmas');
  if (isBetween(date, addDays(easter, -DAYS_AROUND_EASTER), addDays(easter, DAYS_AROUND_EASTER)))
    seasons.push('easter');
  return seasons;
}

/** Christmas Eve and Christmas, and from Good Friday to Easter Sunday. */
export function isHolidayDay(date: LocalDate): boolean {
  const { year } = date;
  const easter = easterSunday(year);
  return (
    isBetween(date, { year, month: 12, day: 24 }, { year, month: 12, day: 25 }) ||
    isBetween(date, addDays(easter, -2), easter)
  );
}

export const isHolidaySeason = (season: BackgroundSeason | undefined) =>
  season === 'christmas' || season === 'easter';

export function isThemedOn(season: BackgroundSeason | undefined, date: LocalDate): boolean {
  return season !== undefined && seasonsOn(date).includes(season);
}
