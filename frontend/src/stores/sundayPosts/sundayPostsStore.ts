import type { SocialAccount } from '@cloud/sundayPosts';
import { create } from 'zustand';
import type { OptionsChange } from '@/utils/sundayPosts/records/postOptions';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { CalendarDay } from '@/utils/sundayPosts/times/calendarDay';

export type SundayPostsSection = 'posts' | 'past' | 'accounts' | 'options';

/** How far the posts of one service are. */
export interface MakingProgress {
  stage: 'writing' | 'pictures' | 'stories';
  total: number;
  done: number;
  /** How many of them are feed posts, once there are stories too. */
  feed?: number;
  /** The posts that a remake leaves alone. */
  kept?: readonly string[];
}

interface SundayPostsData {
  /** Null until they are loaded. */
  settings: SundayPostsSettings | null;
  /** Those that are still being saved, in their order. */
  optionChanges: readonly OptionsChange[];
  /** Those of half a year back and all that are to come. */
  posts: readonly SundayPost[];
  /** When the older ones among them were read; null while they are missing. */
  historyReadAt: number | null;
  loading: boolean;
  /** What to show in place of the posts. */
  loadError: string | null;
  /** By service, while its posts are being made. */
  making: Readonly<Record<string, MakingProgress & { stageAt: number; stepAt: number }>>;
  /** Null while they are not known. */
  socialAccounts: readonly SocialAccount[] | null;
  socialAccountsRemoved: { at: string } | null;

  section: SundayPostsSection;
  /** The service day of the week that is up for approval. */
  weekApprovalDay: CalendarDay | null;
  editingPostId: string | null;
  editingUnsaved: boolean;
  editingBusy: boolean;
  /** The service day to show first, since its posts were just made. */
  firstLookDay: CalendarDay | null;
  /** The days whose posts a remake has taken away without making new ones. */
  remakeOwed: readonly CalendarDay[];
}

interface SundayPostsState extends SundayPostsData {
  setSettings(settings: SundayPostsSettings | null): void;
  setPosts(posts: readonly SundayPost[]): void;
  setHistoryReadAt(historyReadAt: number | null): void;
  setLoading(loading: boolean): void;
  setLoadError(loadError: string | null): void;
  setSocialAccounts(accounts: readonly SocialAccount[] | null): void;
  setSocialAccountsRemoved(removed: { at: string } | null): void;
  /** An older revision of a post that is here already changes nothing. */
  upsertPost(post: SundayPost): void;
  removePost(postId: string): void;
  /** Null when the posts of the service are made. */
  setMaking(serviceId: string, progress: MakingProgress | null): void;
  setSection(section: SundayPostsSection): void;
  openWeekApproval(day: CalendarDay): void;
  closeWeekApproval(): void;
  setEditingPostId(postId: string | null): void;
  setEditingUnsaved(unsaved: boolean): void;
  setEditingBusy(busy: boolean): void;
  setFirstLookDay(day: CalendarDay | null): void;
  setRemakeOwed(day: CalendarDay, isOwed: boolean): void;
  /** As it was before anybody signed in. */
  reset(): void;
}

const EMPTY: SundayPostsData = {
  settings: null,
  optionChanges: [],
  posts: [],
  historyReadAt: null,
  loading: false,
  loadError: null,
  making: {},
  socialAccounts: null,
  socialAccountsRemoved: null,
  section: 'posts',
  weekApprovalDay: null,
  editingPostId: null,
  editingUnsaved: false,
  editingBusy: false,
  firstLookDay: null,
  remakeOwed: [],
};

/** Everything the page knows of the church's posts, and what their screens have open. */
export const useSundayPostsStore = create<SundayPostsState>((set) => ({
  ...EMPTY,
  setSettings: (settings) => set({ settings }),
  setPosts: (posts) => set({ posts }),
  setHistoryReadAt: (historyReadAt) => set({ historyReadAt }),
  setLoading: (loading) => set({ loading }),
  setLoadError: (loadError) => set({ loadError }),
  setSocialAccounts: (socialAccounts) => set({ socialAccounts }),
  setSocialAccountsRemoved: (socialAccountsRemoved) => set({ socialAccountsRemoved }),
  upsertPost: (post) =>
    set(({ posts }) => ({
      posts: posts.some(({ id }) => id === post.id)
        ? posts.map((held) => (held.id === post.id ? newerPost(held, post) : held))
        : [...posts, post],
    })),
  removePost: (postId) => set(({ posts }) => ({ posts: posts.filter(({ id }) => id !== postId) })),
  setMaking: (serviceId, progress) =>
    set(({ making }) => {
      const { [serviceId]: before, ...others } = making;
      if (!progress) return { making: others };

      const now = Date.now();
      const stageAt = before?.stage === progress.stage ? before.stageAt : now;
      return { making: { ...others, [serviceId]: { ...progress, stageAt, stepAt: now } } };
    }),
  setSection: (section) => set({ section }),
  openWeekApproval: (weekApprovalDay) => set({ weekApprovalDay }),
  closeWeekApproval: () => set({ weekApprovalDay: null }),
  setEditingPostId: (editingPostId) => set({ editingPostId }),
  setEditingUnsaved: (editingUnsaved) => set({ editingUnsaved }),
  setEditingBusy: (editingBusy) => set({ editingBusy }),
  setFirstLookDay: (firstLookDay) => set({ firstLookDay }),
  setRemakeOwed: (day, isOwed) =>
    set(({ remakeOwed }) => ({
      remakeOwed: [...remakeOwed.filter((owed) => owed !== day), ...(isOwed ? [day] : [])],
    })),
  reset: () => set(EMPTY),
}));

/** Revisions only compare within one post: one that was made again under the same id starts from the first. */
export function newerPost(held: SundayPost, read: SundayPost): SundayPost {
  return held.createdAt === read.createdAt && held.rev > read.rev ? held : read;
}

export function arePostsPaused({ settings }: Pick<SundayPostsData, 'settings'>): boolean {
  return Boolean(settings?.pausedAt);
}

/** Whether an approved post goes out by itself when its time comes. */
export function canPostOnItsOwn(state: Pick<SundayPostsData, 'settings' | 'socialAccounts'>): boolean {
  return (
    state.settings?.enabled === true &&
    state.settings.options.autoPost &&
    !arePostsPaused(state) &&
    (state.socialAccounts?.some(({ status }) => status === 'connected') ?? false)
  );
}
