import { SUNDAY_POST_ALT_TEXT_MAX, type SundayPostChange } from '@cloud/sundayPosts';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { buildPostAltText } from '@/utils/sundayPosts/picture/postAltText';
import { type PostDesign, sameDesign } from '@/utils/sundayPosts/records/postDesign';
import { SundayPostSaveError } from '@/utils/sundayPosts/records/SundayPostSaveError';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { mightPass, type PostPicture } from '../api/postsApi';
import { renderPostPicture } from '../making/renderPostPicture';
import { saveSundayPostPicture, saveSundayPostTimed, type TimeSet } from '../saving/saveSundayPost';

export interface EditedPost {
  /** As the editor found it. */
  opened: SundayPost;
  words: string;
  caption: string;
  dueAt: string;
  design: PostDesign | null;
  churchName: string | null;
  /** Drawn for these very words and this design. */
  drawn: PostPicture | null;
  /** The operator asked for a new picture of the same design. */
  isRemade: boolean;
  /** An earlier save has stored the picture without the words. */
  isPictureAhead: boolean;
  isApproval: boolean;
}

/** The new picture is stored, but not the words, time and design that belong to it. */
export class WordsNotSavedError extends Error {
  override readonly name = 'WordsNotSavedError';

  constructor(readonly reason: unknown) {
    super('The picture was saved without its words');
  }
}

/** Whoever saves a post in the editor has looked at it. Undefined when there was nothing to look at. */
export function checkedFlags({ flags }: SundayPost): SundayPostChange['flags'] {
  if (!flags.checkAWord && !flags.checkVerse) return undefined;
  return { ...(flags.checkAWord && { checkAWord: false }), ...(flags.checkVerse && { checkVerse: false }) };
}

/** A longer one would be refused, and the words with it. */
const cutAltText = (text: string) => [...text].slice(0, SUNDAY_POST_ALT_TEXT_MAX).join('');

function changeOf(edited: EditedPost, isPictureDue: boolean): SundayPostChange {
  const { opened, words, caption, dueAt, design, isApproval } = edited;
  const hasNewWords = words !== opened.pictureText;
  const hasNewDesign = opened.design !== null && design !== null && !sameDesign(opened.design, design);
  const flags = checkedFlags(opened);
  const altText =
    design && cutAltText(buildPostAltText({ words, reference: design.reference, points: design.points }));
  const isAltTextDue =
    altText !== opened.altText &&
    (hasNewWords || isPictureDue || design?.reference !== opened.design?.reference);

  return {
    ...((isApproval || opened.status === 'scheduled') && { status: 'scheduled' }),
    ...(hasNewWords && { pictureText: words }),
    ...(caption !== opened.caption && { caption }),
    ...(hasNewDesign && { design }),
    ...(Date.parse(dueAt) !== Date.parse(opened.dueAt) && { dueAt }),
    // Reworded, a quote is no longer what was said at that moment.
    ...(hasNewWords && opened.type === 'quote' && opened.sourceNote !== null && { sourceNote: null }),
    ...(flags && { flags }),
    ...(altText && isAltTextDue && { altText }),
  };
}

function needsPicture({ opened, words, design, isRemade, isPictureAhead }: EditedPost): boolean {
  if (!design) return false;
  const hasChanged = words !== opened.pictureText || !opened.design || !sameDesign(opened.design, design);
  return hasChanged || isRemade || isPictureAhead || !opened.pictureUrl;
}

/**
 * Saves what the editor changed: the picture first, and then the words that belong to it. Both are refused when the
 * post has been changed elsewhere since it was opened, and then it keeps its old picture.
 */
export async function saveEditedPost(edited: EditedPost): Promise<{ saved: SundayPost; timeSet: TimeSet }> {
  const { opened, words, design, churchName, drawn } = edited;
  const held = useSundayPostsStore.getState().posts.find(({ id }) => id === opened.id);
  if (held && held.rev !== opened.rev) throw new SundayPostSaveError('STALE_POST', held.rev);

  const isPictureDue = needsPicture(edited);
  const change = changeOf(edited, isPictureDue);
  if (!isPictureDue || !design) return saveSundayPostTimed(opened.id, change, { baseRev: opened.rev });

  const picture =
    drawn ??
    (await renderPostPicture({ type: opened.type, design, words, churchName: churchName ?? undefined }));
  const { rev } = await saveSundayPostPicture(opened.id, picture, { baseRev: opened.rev });

  const saveWords = () => saveSundayPostTimed(opened.id, change, { baseRev: rev });
  try {
    return await saveWords().catch((failure: unknown) => {
      if (mightPass(failure)) return saveWords();
      throw failure;
    });
  } catch (failure) {
    throw new WordsNotSavedError(failure);
  }
}
