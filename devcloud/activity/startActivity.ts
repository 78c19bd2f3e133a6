/*
 * Adds one route that reads a batch of activity events, checks the sender's membership and appends
 * the events to a list in memory, which the caller gets back.
 */
import { ACTIVITY_PATH, type ActivityEvent, activityBatchSchema } from '@cloud/activity';
import type { ServiceFrame } from '../frame/ServiceFrame';

/** Keeps what each church's computers did. */
export function startActivity(cloud: ServiceFrame) {
  const events: (ActivityEvent & { teamId: string })[] = [];

  cloud.route(`POST ${ACTIVITY_PATH}`, (request) => {
    const batch = request.read(activityBatchSchema);
    const { teamId } = request.member(batch.team_id);
    // Batches hold no team per event, so each is stamped with the member's team.
    events.push(...batch.events.map((event) => ({ teamId, ...event })));
    return { json: { accepted: batch.events.length } };
  });

  return { events };
}
