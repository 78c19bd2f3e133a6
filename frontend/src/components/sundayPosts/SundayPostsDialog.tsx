/*
 * Puts the posts, earlier posts, accounts and options into one tabbed dialog. The open state comes
 * from the unified store, while the chosen section and whatever is laid over it come from the
 * posts store. Leaving a section or the dialog goes through guardUnsavedEdit, which is given the
 * step to run.
 */
import { History, Megaphone, Share2, SlidersHorizontal } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Tab, TabbedDialog } from '@/components/ui';
import { useConsentPrompt } from '@/hooks/sundayPosts/useConsentPrompt';
import { guardUnsavedEdit } from '@/services/sundayPosts/editor/openPost';
import { type SundayPostsSection, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/wording/postLooks';
import { AccountsPanel } from './accounts/AccountsPanel';
import { ConsentPrompt } from './consent/ConsentPrompt';
import { OptionsPanel } from './options/OptionsPanel';
import { PostsPanel } from './PostsPanel';

const SECTIONS: (Tab<SundayPostsSection> & { panel: ReactNode })[] = [
  { id: 'posts', label: 'Posts', icon: Megaphone, panel: <PostsPanel /> },
  { id: 'past', label: 'Earlier posts', icon: History, panel: <PostsPanel shelf="past" /> },
  { id: 'accounts', label: 'Accounts', icon: Share2, panel: <AccountsPanel /> },
  { id: 'options', label: 'Options', icon: SlidersHorizontal, panel: <OptionsPanel /> },
];

/** Everything about the church's posts. */
export default function SundayPostsDialog() {
  const { sundayPostsOpen, setSundayPostsOpen } = useUnifiedStore((state) => state.modals);
  const { section, editingPostId, weekApprovalDay } = useSundayPostsStore();
  const { setSection, setEditingPostId, closeWeekApproval, setFirstLookDay } = useSundayPostsStore.getState();
  const shown = SECTIONS.find(({ id }) => id === section) ?? SECTIONS[0];
  // Approval counts on the posts section alone, since the past shelf does not draw it. While
  // covered, the dialog leaves Escape to the layer on top, so one press does not close both.
  const isCovered = editingPostId !== null || (section === 'posts' && weekApprovalDay !== null);

  // Clears the open post, the approval and the first-look day before hiding, because they live in
  // the store and would otherwise still be there at the next opening.
  function close() {
    setEditingPostId(null);
    closeWeekApproval();
    setFirstLookDay(null);
    setSundayPostsOpen(false);
  }

  function select(id: SundayPostsSection) {
    void guardUnsavedEdit(() => {
      setEditingPostId(null);
      setSection(id);
    });
  }

  // A pending consent question replaces the whole dialog, so no panel mounts or starts loading
  // behind it.
  const prompt = useConsentPrompt();
  if (prompt) return <ConsentPrompt kind={prompt} open={sundayPostsOpen} onClose={close} />;

  return (
    <TabbedDialog<SundayPostsSection>
      open={sundayPostsOpen}
      onClose={() => void guardUnsavedEdit(close)}
      title={SUNDAY_POSTS_NAME}
      tabListLabel={`${SUNDAY_POSTS_NAME} sections`}
      closeLabel={`Close ${SUNDAY_POSTS_NAME}`}
      idPrefix="sunday-posts"
      tabs={SECTIONS.map((tab) => ({ ...tab, anchor: `sundayposts.tab-${tab.id}` }))}
      activeId={shown?.id ?? 'posts'}
      onSelect={select}
      closeOnEsc={!isCovered}
      covered={isCovered}
      alwaysShowScrollbar
    >
      {shown?.panel}
    </TabbedDialog>
  );
}
