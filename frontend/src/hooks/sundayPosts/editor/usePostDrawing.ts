/*
 * Renders the picture of a post on request and holds the last one with an object URL for the
 * preview. It counts only while the words and the design equal those it was drawn from, so an edit
 * of either hides it, and going back to them makes it count again.
 */
import { useEffect, useRef, useState } from 'react';
import type { PostPicture } from '@/services/sundayPosts/api/postsApi';
import { type PictureRequest, renderPostPicture } from '@/services/sundayPosts/making/renderPostPicture';
import { type PostDesign, sameDesign } from '@/utils/sundayPosts/records/postDesign';

interface Drawing {
  design: PostDesign;
  words: string;
  picture: PostPicture;
  url: string;
  isRemade: boolean;
}

type DrawingInput = Omit<PictureRequest, 'design'> & { design: PostDesign | null };

/** Draws the picture of a draft when it is asked to, and keeps it for as long as the draft stays the same. */
export function usePostDrawing({ type, words, design, churchName }: DrawingInput) {
  const [last, setLast] = useState<Drawing | null>(null);
  const [isShown, setShown] = useState(false);
  const isAlive = useRef(true);

  useEffect(() => {
    // Set here too, because React's Strict Mode runs the cleanup once and then the effect again in
    // development.
    isAlive.current = true;
    return () => {
      isAlive.current = false;
    };
  }, []);
  // Runs when a newer drawing replaces this one and on unmount; the blob would otherwise stay in
  // memory.
  useEffect(() => () => void (last && URL.revokeObjectURL(last.url)), [last]);

  const isMatching =
    last !== null && design !== null && last.words === words && sameDesign(last.design, design);
  const matching = isMatching ? last : null;

  async function draw({ show, fresh }: { show: boolean; fresh: boolean }): Promise<PostPicture> {
    if (!design) throw new Error('This post has no design to draw');
    if (matching && !fresh) {
      if (show) setShown(true);
      return matching.picture;
    }

    const picture = await renderPostPicture({ type, design, words, churchName });
    // After an unmount no URL is made, as no cleanup would revoke it. The caller still gets the
    // picture.
    if (isAlive.current) {
      const url = URL.createObjectURL(new Blob([picture.bytes], { type: picture.mimeType }));
      setLast({ design, words, picture, url, isRemade: fresh });
      setShown(show);
    }
    return picture;
  }

  return {
    previewUrl: isShown && matching ? matching.url : null,
    drawn: matching?.picture ?? null,
    isRemade: matching?.isRemade ?? false,
    draw,
    hidePreview: () => setShown(false),
  };
}

export type PostDrawing = ReturnType<typeof usePostDrawing>;
