import type { ServiceFrame } from '../frame/ServiceFrame';
import { SyncRules } from './SyncRules';
import { startLibrarySync } from './startLibrarySync';
import { type Seats, startTimelineSync } from './startTimelineSync';

/** The sync endpoints of the web API. "library" stands where a seat's id does, so its routes come first. */
export function startSync(cloud: ServiceFrame, seats: Seats) {
  const rules = new SyncRules();
  return { rules, ...startLibrarySync(cloud, rules), ...startTimelineSync(cloud, rules, seats) };
}
