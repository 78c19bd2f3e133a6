/*
 * Words the list of services and the week's posts for the operator. The sharing itself is done by
 * `shareWeek`, and `postingSummary` turns its counts and days into one line of text.
 */
import { countOf } from '@shared/utils/countOf';
import { WEEKDAYS } from '@shared/utils/zonedTime';
import { joinWithAnd, serviceListText, WEEKDAY_NAMES } from '../wording/postWording';
import { type PostingSchedule, shareWeek } from './postingTimes';
import type { ServicesScope, ServiceTime } from './serviceTimes';

export const SERVICES_SCOPE_DESCRIPTIONS: Record<ServicesScope, string> = {
  seat: 'Posts from each service go out before the next one. Each computer keeps its own list.',
  church: 'Posts from each service go out before the next one. Your whole church shares this list.',
};

export function serviceTimesSentence(scope: ServicesScope, services: readonly ServiceTime[]): string {
  const title = scope === 'seat' ? "This computer's services" : 'Service times';
  return `${title}: ${serviceListText(services)}.`;
}

export const sameService = (a: ServiceTime, b: ServiceTime) => a.day === b.day && a.part === b.part;

/** What most churches would add next: a Wednesday evening, or else an evening on a free day. */
export function nextServiceSuggestion(services: readonly ServiceTime[]): ServiceTime {
  const isFree = (day: ServiceTime['day']) => !services.some((service) => service.day === day);
  // With Wednesday taken, the first free day in the order of `WEEKDAYS` is used. When no day is
  // free, the answer falls back to Wednesday.
  return { day: isFree('wed') ? 'wed' : (WEEKDAYS.find(isFree) ?? 'wed'), part: 'evening' };
}

/** How a week's posts are shared among the services. */
export function postingSummary(
  services: readonly ServiceTime[],
  postsPerWeek: number,
  schedule: PostingSchedule,
): string {
  const { days, placed, wanted } = shareWeek(services, postsPerWeek, schedule);
  const head = `${countOf(placed, 'post')} a week`;
  // Six posts with services on Saturday and Sunday have five days to go to, so the head says five
  // and this adds that only five fit.
  const shortfall = placed < wanted ? ` Only ${placed} fit between your services.` : '';
  if (schedule) return `${head}, on the days set in More options.${shortfall}`;

  // A service without a share has no posting days, and would otherwise leave a phrase that names
  // none.
  const parts = days
    .filter(({ count }) => count > 0)
    .map(
      (day) =>
        `${joinWithAnd(day.postingDays.map((name) => WEEKDAY_NAMES[name]))} after ${serviceListText(day.services)}`,
    );
  return `${head}${parts.length > 0 ? `: ${parts.join(', ')}` : ''}.${shortfall}`;
}
