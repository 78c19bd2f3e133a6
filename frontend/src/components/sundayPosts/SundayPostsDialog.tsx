import { History, Megaphone } from 'lucide-react';
import type { ReactNode } from 'react';
import { type Tab, TabbedDialog } from '@/components/ui';
import { guardUnsavedEdit } from '@/services/sundayPosts/editor/openPost';
import { type SundayPostsSection, useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SUNDAY_POSTS_NAME } from '@/utils/sundayPosts/postLooks';
import { PostsPanel } from './PostsPanel';

const SECTIONS: (Tab<SundayPostsSection> & { panel: ReactNode })[] = [
  { id: 'posts', label: 'Posts', icon: Megaphone, panel: <PostsPanel /> },
  { id: 'past', label: 'Earlier posts', icon: History, panel: <PostsPanel shelf="past" /> },
];

/** Everything about the church's posts. */
export default function SundayPostsDialog() {
  const { sundayPostsOpen, setSundayPostsOpen } = useUnifiedStore((state) => state.modals);
  const { section, setSection, editingPostId, setEditingPostId, weekApprovalDay, closeWeekApproval } =
    useSundayPostsStore();
  const shown = SECTIONS.find(({ id }) => id === section) ?? SECTIONS[0];
  const isCovered = editingPostId !== null || (section === 'posts' && weekApprovalDay !== null);

  function close() {
    setEditingPostId(null);
    closeWeekApproval();
    setSundayPostsOpen(false);
  }

  function select(id: SundayPostsSection) {
    void guardUnsavedEdit(() => {
      setEditingPostId(null);
      setSection(id);
    });
  }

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
