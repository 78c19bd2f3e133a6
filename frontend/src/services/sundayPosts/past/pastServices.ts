/*
 * Ties the logic for earlier services to the running app. One `past` object reads from the stores,
 * the desktop bridge and the posts API, and the listing, the sources check and the runs all share
 * it. The check is created once when the module loads, so its answers carry over from one listing
 * to the next. Making and remaking take the same path by key and differ only in the options they
 * pass.
 */
import { listServiceRecords } from '@/services/serviceRecord/serviceRecord';
import { currentTeamId } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { dayOfServiceId } from '@/utils/sundayPosts/records/postIds';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { serviceTimesFor } from '@/utils/sundayPosts/times/serviceTimes';
import { getSundayPostsSettings, listSundayPosts } from '../api/postsApi';
import { currentChurchName } from '../churchName';
import { apiErrorFields } from '../loading/loadSundayPosts';
import { churchHasLogo, liveMakingDependencies } from '../making/liveMakingDependencies';
import type { MakePostsOutcome } from '../making/makingTypes';
import { livePostContent } from '../writing/postContent';
import { createSourcesCheck } from './createSourcesCheck';
import { type ListingOptions, listOfferedServices, type PastServicesListing } from './listOfferedServices';
import type { PastServiceDependencies } from './PastServiceDependencies';
import { runPastService } from './runPastService';

const MAX_RECORDS = 200;
/**
 * The statuses of posts that have not gone out yet, as latestOpenDueAt counts them.
 */
const STILL_TO_GO: readonly SundayPost['status'][] = ['draft', 'needs_check', 'scheduled', 'publishing'];

const logger = createRendererLogger('SundayPostsPast');

/**
 * Settings already in the store spare a request; the API is asked only when there are none.
 */
const settingsOf = async (teamId: string): Promise<SundayPostsSettings> =>
  useSundayPostsStore.getState().settings ?? getSundayPostsSettings(teamId);

const past: PastServiceDependencies = {
  teamId: currentTeamId,
  now: Date.now,
  // Wrapped in a function, so the bridge is looked up at the call and not while the module loads.
  sources: () => window.aiAPI.readPastServiceSources(),
  timeline: (timelineId) => window.aiAPI.readPastTimeline(timelineId),
  verseDetections: (time) => window.aiAPI.readPastVerseDetections(time),
  timeZone: async (teamId) => (await settingsOf(teamId)).timeZone,
  async servicesInForce(teamId) {
    const { servicesScope, services } = (await settingsOf(teamId)).options;
    const computerList = useUnifiedStore.getState().settings.sundayPostsServiceTimes;
    return serviceTimesFor({ scope: servicesScope, churchList: services, computerList });
  },
  listRecords: () => listServiceRecords('finalized', MAX_RECORDS),
  madeDays,
  async latestOpenDueAt(teamId, exceptServiceId) {
    // Latest due first, so the first open post found below is the one wanted; posts due before now
    // are not asked for.
    const { posts } = await listSundayPosts(teamId, { dueFrom: new Date().toISOString(), order: 'desc' });
    // Without exceptServiceId every open post counts. With it, posts that belong to no service
    // still count.
    const open = posts.find(
      ({ status, serviceId }) =>
        STILL_TO_GO.includes(status) && (!exceptServiceId || serviceId !== exceptServiceId),
    );
    return open ? Date.parse(open.dueAt) : null;
  },
  fetchVerseText: (reference, version) => livePostContent().fetchVerseText(reference, version),
};

/**
 * Declared as a function, so it can be used in `past` above its own place in the module.
 */
async function madeDays(teamId: string): Promise<Set<string>> {
  const known = useSundayPostsStore.getState().posts;
  // A failed listing is logged and treated as empty, so the days of posts in the store are still
  // marked and the earlier services can be shown.
  const listed = await listSundayPosts(teamId, { order: 'desc' }).catch((error: unknown) => {
    logger.warn('Past services could not list the church posts', apiErrorFields(error));
    return { posts: [] };
  });
  // Posts without a service, or whose service id yields no day, add nothing. A post found in both
  // lists gives the same day, which the set holds once.
  return new Set(
    [...known, ...listed.posts].flatMap(({ serviceId }) => (serviceId && dayOfServiceId(serviceId)) ?? []),
  );
}

const hasPostSources = createSourcesCheck({
  past,
  settings: settingsOf,
  // Read afresh at each check, so a name or logo that changes after the module has loaded is taken
  // into account.
  church: () => ({ churchName: currentChurchName(), hasLogo: churchHasLogo() }),
  draft: () => ({ content: livePostContent(), readServiceSpeech: window.aiAPI.readServiceSpeech }),
});

/** The earlier services that posts can be made of, or were. */
export function listPastServices(options?: ListingOptions): Promise<PastServicesListing> {
  return listOfferedServices(past, hasPostSources, options);
}

export function makePostsFromPastService(key: string): Promise<MakePostsOutcome> {
  return runPastService(key, past, liveMakingDependencies());
}

/** Makes the posts again that are not out yet. */
export function remakePostsFromPastService(
  key: string,
  { refill }: { refill?: boolean } = {},
): Promise<MakePostsOutcome> {
  return runPastService(key, past, liveMakingDependencies(), { remake: true, refill });
}
