/*
 * Turns the progress of a making run into places that appear, land and leave one by one.
 * useShownRun chooses the run, and placesOf combines it with the week's posts and the map of what
 * has been seen. A layout effect marks new places as 'shown', and the screen reports back through
 * onLanded and onLeft, which write to the same map. Once the run is over, every place is a plain
 * card and nothing is leaving, both the run and the map are dropped and reveal becomes null.
 */
import { clamp } from '@shared/utils/clamp';
import { useEffectEvent, useLayoutEffect, useState } from 'react';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import { type MakingProgress, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { prefersReducedMotion } from '@/utils/platform';
import { serviceIdOfDay } from '@/utils/sundayPosts/records/postIds';
import { shareForDay } from '@/utils/sundayPosts/times/postingTimes';
import { weekdayAt } from '@/utils/sundayPosts/times/serviceTimes';
import {
  type PlaceProgress,
  type PostPlace,
  placesOf,
  type RevealedRun,
  type SeenPlaces,
  slotOf,
} from '@/utils/sundayPosts/weeks/makingReveal';
import type { PostWeek } from '@/utils/sundayPosts/weeks/postWeeks';
import { remakePlan } from '@/utils/sundayPosts/weeks/remakePlan';
import { useServiceTimes } from './useServiceTimes';

const USUAL_POSTS = 3;
const MOST_POSTS = 6;

/** The places of a week whose posts are being made, or have just been. */
export interface MakingReveal {
  places: readonly PostPlace[];
  progressOf(key: string): PlaceProgress;
  onLanded(key: string): void;
  onLeft(key: string): void;
}

function makingSentence({ phase, done, total }: RevealedRun): string | null {
  switch (phase) {
    case 'asked':
      return 'Getting the service ready';
    case 'writing':
      return 'Writing your posts';
    case 'stories':
      return 'Making your stories';
    case 'pictures':
      // With 2 of 5 done this reads "picture 3 of 5"; with 5 done it stays at 5 instead of
      // reaching 6.
      return `Making picture ${Math.min(done + 1, total)} of ${total}`;
    case null:
      return null;
  }
}

/** How many posts a service will probably get. */
function useExpectedPosts({ ready, remake }: PostWeek<PastServiceRow>): number {
  const settings = useSundayPostsStore((state) => state.settings);
  const { services } = useServiceTimes();
  const startedAtMs = (ready ?? remake)?.startedAtMs ?? null;
  // The usual number stands in until the settings, the service times and the start of the service
  // are all known.
  if (!settings || !services || startedAtMs === null) return USUAL_POSTS;

  const { options, timeZone } = settings;
  const weekday = weekdayAt(startedAtMs, timeZone);
  const { count } = shareForDay(weekday, services, options.postsPerWeek, options.more.schedule);
  // A share of 0 still gives 1 place, and a share of 9 gives 6.
  return clamp(count, 1, MOST_POSTS);
}

/** The run that is shown: the one under way, the one that was just asked for, or the last one until all of it has landed. */
function useShownRun(
  week: PostWeek<PastServiceRow>,
  making: MakingProgress | undefined,
  isAsked: boolean,
): [RevealedRun | null, forget: () => void] {
  const expected = useExpectedPosts(week);
  const [last, setLast] = useState<RevealedRun | null>(null);
  const serviceId = serviceIdOfDay(week.day ?? '');

  function shownRun(): RevealedRun | null {
    if (making) return { serviceId, phase: making.stage, ...making };
    // Once a remembered run has got past 'asked', a request that is still set does not send it
    // back to the start.
    const isNewlyAsked = isAsked && (!last || last.phase === 'asked');
    // The remembered run comes back with a null phase, which marks it as over while its last posts
    // land.
    if (!isNewlyAsked) return last && { ...last, phase: null };
    // A week without posts spreads false here, which adds nothing, so `kept` is then absent.
    const kept = week.posts.length > 0 && { kept: remakePlan(week.posts).keep.map(({ id }) => id) };
    return { serviceId, phase: 'asked', total: expected, done: 0, ...kept };
  }
  const run = shownRun();

  const remember = useEffectEvent(() => {
    // Runs with a null phase are not stored, so the last real phase stays available for the test
    // on 'asked' above.
    if (run?.phase) setLast(run);
  });
  // Each news of the making is remembered, and nothing else.
  useLayoutEffect(() => remember(), [making, isAsked]);

  return [run, () => setLast(null)];
}

/** Lets the posts of a week appear one by one while they are made. */
export function useMakingReveal(week: PostWeek<PastServiceRow>, isAsked: boolean) {
  const making = useSundayPostsStore((state) =>
    week.day ? state.making[serviceIdOfDay(week.day)] : undefined,
  );
  const [run, forgetRun] = useShownRun(week, making, isAsked);
  const [seen, setSeen] = useState<SeenPlaces>(new Map());

  const places = run ? placesOf(week.posts, run, seen) : [];
  // A place that was shown but is no longer among the current ones is kept as 'leaving' until the
  // screen reports it as 'left'.
  const leaving = [...seen].flatMap(([key, state]): PostPlace[] =>
    state === 'shown' && !places.some((place) => place.key === key)
      ? [{ key, post: null, look: 'leaving' }]
      : [],
  );
  const isOver = run !== null && run.phase === null && !isAsked;
  const isStill = leaving.length === 0 && places.every(({ look }) => look === 'card');

  // Runs after every render, so each branch has to come to rest. Forgetting the run makes isOver
  // false, and marking places as 'shown' empties `unseen` on the next pass.
  useLayoutEffect(() => {
    if (isOver && isStill) {
      forgetRun();
      setSeen(new Map());
      return;
    }
    const unseen = places.filter(({ key, look }) => look !== 'card' && seen.get(key) !== 'shown');
    // Where nothing moves, a post is simply there once it is done.
    if (unseen.length === 0 || prefersReducedMotion()) return;
    setSeen(new Map([...seen, ...unseen.map(({ key }) => [key, 'shown'] as const)]));
  });

  function progressOf(key: string): PlaceProgress {
    const { stageAt = 0, stepAt = 0 } = making ?? {};
    const slot = run && slotOf(run, key);
    // With 2 pictures done, slots 1 and 2 are 'done', slot 3 is 'drawing' and slot 4 is 'waiting'.
    // Outside the 'pictures' phase no slot is 'drawing'.
    const isNext = run?.phase === 'pictures' && slot === run.done + 1;
    const isDone = run !== null && slot !== null && (run.phase === null || slot <= run.done);
    return {
      phase: run?.phase ?? null,
      card: isDone ? 'done' : isNext ? 'drawing' : 'waiting',
      stageAt,
      stepAt,
    };
  }
  // Builds on the previous map, so two places that land before the next render are both kept.
  const mark = (key: string, state: 'landed' | 'left') =>
    setSeen((before) => new Map([...before, [key, state]]));

  const reveal: MakingReveal | null = run && {
    places: [...places, ...leaving],
    progressOf,
    onLanded: (key) => mark(key, 'landed'),
    onLeft: (key) => mark(key, 'left'),
  };
  return {
    isMaking: run !== null && run.phase !== null,
    isSettling: leaving.length > 0,
    sentence: run && makingSentence(run),
    reveal,
  };
}
