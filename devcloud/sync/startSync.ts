import type { ServiceFrame } from '../frame/ServiceFrame';
import type { ObjectStorage } from '../storage/ObjectStorage';
import { SyncRules } from './SyncRules';
import { startLibrarySync } from './startLibrarySync';
import { startMediaSync } from './startMediaSync';
import { type Seats, startTimelineSync } from './startTimelineSync';

/** The sync endpoints of the web API. "library" and "media" stand where a seat's id does, so their routes come first. */
export function startSync(cloud: ServiceFrame, seats: Seats, storage: ObjectStorage) {
  const rules = new SyncRules();
  const library = startLibrarySync(cloud, rules);
  startMediaSync(cloud, rules, storage, library);
  return { rules, ...library, ...startTimelineSync(cloud, rules, seats) };
}
