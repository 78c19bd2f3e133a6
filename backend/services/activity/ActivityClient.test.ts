/*
 * Sends events through a real ActivityClient to a test cloud, while a mocked team id stands for
 * the church signed in. The steps build on each other: one queue and one list of received events
 * last through the whole test, so their order matters.
 */
import { ACTIVITY_PATH } from '@cloud/activity';
import { CHURCHES } from '@devcloud/churches';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { afterEach, expect, it, vi } from 'vitest';
import { createApiClient } from '../cloud/apiClient';
import { setTokenProvider } from '../cloud/tokenSource';
import { ActivityClient } from './ActivityClient';

const VERSE = { event_type: 'verse_displayed', source: 'mobile', metadata: { book: 'John' } } as const;

afterEach(() => setTokenProvider(null));

it('sends a full queue at once and the rest at the end, each to the church it is of', async () => {
  const { cloud, line, signIn } = await startTestCloud();
  setTokenProvider(async () => signIn());
  const api = createApiClient(line.address);
  const getTeamId = vi.fn(() => '');
  const activity = new ActivityClient({
    getTeamId,
    post: (team_id, events) => api.post(ACTIVITY_PATH, { team_id, events }),
  });
  const { events } = cloud.services.activity;

  // With an empty team id the event is dropped at once. Were it queued, the flush would come one
  // verse early and only 24 would arrive.
  activity.enqueue(VERSE);
  getTeamId.mockReturnValue(CHURCHES.grace.teamId);
  for (let count = 0; count < 25; count += 1) activity.enqueue(VERSE);
  await expect.poll(() => events.length).toBe(25);

  activity.enqueue(VERSE);
  activity.stopAutoFlush();
  await expect.poll(() => events.length).toBe(26);
  expect(events[25]).toMatchObject({ ...VERSE, teamId: CHURCHES.grace.teamId });

  // The entry keeps the church it was queued under. By the flush the id is another, so the filter
  // empties the batch and nothing is posted: the two requests are the 25 events and the single
  // one.
  activity.enqueue(VERSE);
  getTeamId.mockReturnValue('another');
  activity.stopAutoFlush();
  expect(cloud.requests).toHaveLength(2);
});
