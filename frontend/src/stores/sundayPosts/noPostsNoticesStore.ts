import { create } from 'zustand';
import type { NoPostsNotice } from '@/utils/sundayPosts/wording/noPostsNotice';

/** Why the church's last services got no posts. */
export const useNoPostsNoticesStore = create<{ notices: readonly NoPostsNotice[] }>(() => ({ notices: [] }));
