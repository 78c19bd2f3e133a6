/*
 * Lists past services and makes posts from one of them at a time. A search puts its rows into
 * state as they come in, and a newer search aborts the older one through a shared ref. Making and
 * remaking both go through pick, which runs the request, stops for an agreement if the answer is
 * 'switch_off', runs it once more, then updates the store, shows a notice and searches again. The
 * stop is a promise that stays open until the screen calls answerAgreement.
 */
import { errorName } from '@shared/utils/errorName';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useTeamPermission } from '@/hooks/account/useTeamPermission';
import { refreshSundayPosts } from '@/services/sundayPosts/loading/loadSundayPosts';
import type { MakePostsOutcome } from '@/services/sundayPosts/making/makingTypes';
import type { PastServiceRow } from '@/services/sundayPosts/past/listOfferedServices';
import {
  listPastServices,
  makePostsFromPastService,
  remakePostsFromPastService,
} from '@/services/sundayPosts/past/pastServices';
import { notify, notifyWarning } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { madePostsSentence } from '@/utils/sundayPosts/wording/madePostsSentence';

const NOTICE_ID = 'sundayposts-made';

const logger = createRendererLogger('SundayPostsPast');

export type EarlierServices = ReturnType<typeof useEarlierServices>;

/** The earlier services that posts can be made of, or made again. The first time asks for an agreement. */
export function useEarlierServices({ enabled }: { enabled: boolean }) {
  const mayAgree = useTeamPermission('team.identity');
  const [services, setServices] = useState<readonly PastServiceRow[]>([]);
  const [looking, setLooking] = useState<'looking' | 'failed' | 'partly' | 'done'>('looking');
  const [makingKey, setMakingKey] = useState<string | null>(null);
  const [isAsking, setAsking] = useState(false);
  const answer = useRef<((agreed: boolean) => void) | null>(null);
  // A ref, because state would not change until the next render and a second click before then
  // would get through.
  const isPicking = useRef(false);
  const search = useRef<AbortController | null>(null);

  const look = useCallback(async () => {
    search.current?.abort();
    const current = new AbortController();
    search.current = current;
    const { signal } = current;
    setLooking('looking');
    try {
      const { rows, timelinesUnavailable } = await listPastServices({
        signal,
        // Rows found so far are shown while the state is still 'looking'.
        onProgress: (listing) => !signal.aborted && setServices(listing.rows),
      });
      if (signal.aborted) return;
      setServices(rows);
      setLooking(timelinesUnavailable ? 'partly' : 'done');
    } catch (error) {
      logger.warn('Looking for earlier services failed', { error: errorName(error) });
      // An aborted search must not write 'failed' over the state of the one that replaced it.
      if (!signal.aborted) setLooking('failed');
    }
  }, []);

  useEffect(() => {
    if (!enabled) return;
    void look();
    return () => search.current?.abort();
  }, [enabled, look]);

  async function askAgreement(): Promise<boolean> {
    if (!mayAgree) {
      notifyWarning(
        "Ask your church's owner to agree to earlier services. They are asked the first time they pick one.",
      );
      return false;
    }
    const { promise, resolve } = Promise.withResolvers<boolean>();
    // The resolver is stored before the question appears, so an answer finds it. The screen has to
    // answer with false when the question is dismissed: until then pick stays busy and refuses
    // other services.
    answer.current = resolve;
    setAsking(true);
    const hasAgreed = await promise;
    setAsking(false);
    return hasAgreed;
  }

  /** False when another service is being seen to. */
  async function pick(
    { key, day }: PastServiceRow,
    isRemake: boolean,
    run: () => Promise<MakePostsOutcome>,
  ): Promise<boolean> {
    if (isPicking.current) return false;
    isPicking.current = true;
    setMakingKey(key);
    try {
      let result = await run();
      if (result.outcome === 'switch_off') {
        // A refused agreement still returns true, since false means that another service was busy.
        if (!(await askAgreement())) return true;
        // This second answer is taken as it is: another 'switch_off' goes on to the notice and
        // asks nothing.
        result = await run();
      }

      const { setRemakeOwed, setFirstLookDay } = useSundayPostsStore.getState();
      // Two posts made clear the debt for the day; none made but old ones removed records it;
      // neither leaves it as it was.
      if (isRemake && (result.made > 0 || result.removed)) setRemakeOwed(day, result.made === 0);
      const { text, tone } = madePostsSentence(result, { isRemake });
      notify[tone](text, { id: NOTICE_ID, critical: true });
      if (result.made > 0) setFirstLookDay(day);
      if (isRemake || result.outcome === 'made' || result.outcome === 'already_made') {
        await refreshSundayPosts();
        void look();
      }
      return true;
    } finally {
      // Runs after a refusal or a thrown error too, or no further service could be picked.
      isPicking.current = false;
      setMakingKey(null);
    }
  }

  return {
    services,
    looking,
    look,
    makingKey,
    isAsking,
    answerAgreement: (hasAgreed: boolean) => answer.current?.(hasAgreed),
    make: (service: PastServiceRow) => pick(service, false, () => makePostsFromPastService(service.key)),
    remake: (service: PastServiceRow, options: { refill?: boolean }) =>
      pick(service, true, () => remakePostsFromPastService(service.key, options)),
  };
}
