/*
 * Works out the item from the posts, accounts and notices in the stores, and once a minute from
 * the clock as well, since time alone can change the answer. While posts are off or the settings
 * are missing, the item is null.
 */
import { useEffect, useMemo, useState } from 'react';
import { useNoPostsNoticesStore } from '@/stores/sundayPosts/noPostsNoticesStore';
import { arePostsPaused, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { type NeedsYou, whatNeedsYou } from '@/utils/sundayPosts/wording/whatNeedsYou';

const LOOK_EVERY_MS = 60_000;

/** The one thing about the posts that a person has to see to, while posts are on. */
export function useWhatNeedsYou(): { item: NeedsYou | null; now: number } {
  const { posts, settings, socialAccounts, socialAccountsRemoved } = useSundayPostsStore();
  const notices = useNoPostsNoticesStore((state) => state.notices);
  // Date.now is passed uncalled, so React calls it for the first render and not on later ones.
  const [now, setNow] = useState(Date.now);

  useEffect(() => {
    const timer = window.setInterval(() => setNow(Date.now()), LOOK_EVERY_MS);
    return () => window.clearInterval(timer);
  }, []);

  const item = useMemo(
    () =>
      settings?.enabled
        ? whatNeedsYou({
            ...{ posts, notices, now, accounts: socialAccounts, removed: socialAccountsRemoved },
            paused: arePostsPaused({ settings }),
          })
        : null,
    [posts, settings, socialAccounts, socialAccountsRemoved, notices, now],
  );
  return { item, now };
}
