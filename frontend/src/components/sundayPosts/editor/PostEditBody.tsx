/*
 * Shows the list of surrounding posts beside the editor of the open one. The post is looked up in
 * the store by its id, so the editor follows changes there, and an id without a match gives a
 * message instead.
 */
import type { SocialPlatform } from '@cloud/sundayPosts';
import { useEffect, useRef, useState } from 'react';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { PostEditor } from './PostEditor';
import { PostList } from './PostList';

interface PostEditBodyProps {
  postId: string;
  /** The posts around it, in the order in which they were shown. */
  place?: { orderedIds: readonly string[] };
}

/** The screen of an open post. */
export default function PostEditBody({ postId, place }: PostEditBodyProps) {
  const sectionRef = useRef<HTMLElement>(null);
  // Kept here because the editor is keyed by post and starts anew for each one; the chosen
  // platform thus survives a move to another post.
  const [platform, setPlatform] = useState<SocialPlatform>('instagram');
  const post = useSundayPostsStore((state) => state.posts.find(({ id }) => id === postId));

  // Takes the focus once, on mount. A later change of postId leaves it where it is.
  useEffect(() => sectionRef.current?.focus({ preventScroll: true }), []);

  return (
    <section
      ref={sectionRef}
      aria-label={EDIT_POST_TEXTS.editPostLabel}
      tabIndex={-1}
      className="flex size-full min-h-0 bg-surface-1 outline-none"
    >
      <PostList currentId={postId} orderedIds={place?.orderedIds ?? []} />
      {post ? (
        <PostEditor key={post.id} post={post} platform={platform} onPlatformChange={setPlatform} />
      ) : (
        <p className="m-auto text-small text-secondary">{EDIT_POST_TEXTS.missingPost}</p>
      )}
    </section>
  );
}
