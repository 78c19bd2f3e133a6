import type { SocialPostType } from '@cloud/postWriter';
import type { VerseCredit } from '@shared/sundayPosts/verseCredit';
import { createRendererLogger } from '@/utils/logger';
import type { PictureBrief } from '@/utils/sundayPosts/picture/pickBackground';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import type { FinalCopyCheck, FinalCopyVerdict } from './finalCopyCheck';
import { type Counts, count } from './weekDraftTypes';

/** A post as the writer sent it. */
interface WriterPost {
  type: SocialPostType;
  sourceId: string;
  caption: string;
  altText: string;
  picture?: PictureBrief;
}

/** A post that has passed every check. */
export interface DraftItem {
  post: WriterPost;
  source: PostSource;
  /** A spare, for a post that is dropped later. */
  alternate: boolean;
}

/** These hold words that the writer wrote or chose; a song's or a verse's name is not its own. */
const WRITTEN_WORDS: readonly SocialPostType[] = ['quote', 'takeaway', 'recap', 'question', 'song'];

const logger = createRendererLogger('SundayPostsBackstop');

/**
 * Takes out what the final check will not have. A quote is replaced by the first spare one that passes; anything else is
 * dropped, never mended.
 */
export async function finalCopyWithAlternates(
  items: readonly DraftItem[],
  check: FinalCopyCheck,
): Promise<{ accepted: DraftItem[]; notes: Counts }> {
  const notes: Counts = {};
  const note = (name: string) => count(notes, `final_copy_${name}`);
  const answers = new Map<DraftItem, Promise<Judgement>>();
  const judge = (item: DraftItem) => {
    const answer = answers.get(item) ?? judgeItem(item, check);
    answers.set(item, answer);
    return answer;
  };

  const main = items.filter(({ alternate }) => !alternate);
  const spares = new Set(items.filter(({ alternate }) => alternate));
  const mainIds = new Set(main.map(({ post }) => post.sourceId));
  const accepted: DraftItem[] = [];

  const accept = ({ item, isWarned }: AcceptedItem, alternate: boolean) => {
    if (isWarned) note('scripture');
    accepted.push({ ...item, alternate });
  };
  const takeSpareQuote = async () => {
    for (const spare of spares) {
      if (spare.source.type !== 'quote' || mainIds.has(spare.post.sourceId)) continue;
      const answer = await judge(spare);
      if (typeof answer === 'string') continue;
      spares.delete(spare);
      return answer;
    }
    return null;
  };

  for (const item of main) {
    const answer = await judge(item);
    if (answer === 'failed') note('failed');
    else if (answer !== 'replace') accept(answer, false);
    else {
      const spare = item.source.type === 'quote' ? await takeSpareQuote() : null;
      note(spare ? 'replaced' : 'dropped');
      if (spare) accept(spare, false);
    }
  }
  for (const spare of spares) {
    const answer = await judge(spare);
    if (answer === 'failed') note('failed');
    else if (answer === 'replace') note('dropped');
    else accept(answer, true);
  }
  return { accepted, notes };
}

interface AcceptedItem {
  item: DraftItem;
  /** Some of its words stand in a Bible. */
  isWarned: boolean;
}

type Judgement = AcceptedItem | 'replace' | 'failed';

async function judgeItem(item: DraftItem, check: FinalCopyCheck): Promise<Judgement> {
  const { post, source } = item;
  const words = WRITTEN_WORDS.includes(source.type) ? [source.words, ...(source.points ?? [])] : [];
  const texts = [post.caption, post.altText, ...words];

  try {
    const verdict = await check({ spans: texts.map((text) => ({ text, source: 'generated' })) });
    if (verdict.verdict === 'replace') return 'replace';
    return verdict.verdict === 'warn'
      ? { item: withWarning(item, verdict), isWarned: true }
      : { item, isWarned: false };
  } catch {
    logger.warn('Final-copy check threw');
    return 'failed';
  }
}

/** A quote of a verse names it. */
function withWarning(item: DraftItem, { reasons }: FinalCopyVerdict): DraftItem {
  const credit: VerseCredit | undefined = reasons.find((reason) => reason.credit)?.credit;
  const isUncredited = item.source.type === 'quote' && !item.source.verseCredit;
  return {
    ...item,
    source: {
      ...item.source,
      scriptureCheck: true,
      ...(isUncredited && credit && { verseCredit: credit }),
    },
  };
}
