import { useState } from 'react';
import { askOtherWords } from '@/services/sundayPosts/editor/askOtherWords';
import type { WordOption } from '@/services/sundayPosts/editor/passingOptions';
import type { PostEditDraft } from './usePostEditDraft';

/** New wordings of the writer's, to be picked into the draft. */
export function useOtherWords(draft: PostEditDraft) {
  const { words, caption, setWordsAndCaption } = draft;
  /** The wording that the post had when the first options came. */
  const [current, setCurrent] = useState<{ words: string; caption: string } | null>(null);
  const [options, setOptions] = useState<readonly WordOption[]>([]);

  return {
    isOpen: current !== null,
    current,
    options,
    /** Answers how many new ones came. */
    async ask(): Promise<number> {
      const found = await askOtherWords(draft, { current: current ?? { words, caption }, shown: options });
      if (found.length === 0) return 0;

      setCurrent((before) => before ?? { words, caption });
      setOptions((shown) => [...found, ...shown]);
      return found.length;
    },
    pick: (option: WordOption) => setWordsAndCaption(option.pictureText ?? words, option.caption),
    pickCurrent: () => current && setWordsAndCaption(current.words, current.caption),
    close() {
      setCurrent(null);
      setOptions([]);
    },
  };
}

export type OtherWords = ReturnType<typeof useOtherWords>;
