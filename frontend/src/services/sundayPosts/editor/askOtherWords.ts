/*
 * Asks the writer service for alternative wordings of a post and returns those worth showing. The
 * post is first reduced to a request within the service's length limits, with a verse represented
 * by its reference instead of its words. The answers are then trimmed, freed of incomplete and
 * repeated options, cut to the maximum number and passed to `keepPassingOptions`. Whether the
 * picture's words take part is settled by `rewordsPicture`, and the request and the reading of the
 * answer must agree on it.
 */
import {
  type RewriteRequest,
  SOCIAL_REWRITE_LIMITS,
  SOCIAL_REWRITE_MAX_OPTIONS,
  SOCIAL_REWRITE_WORDS_TYPES,
} from '@cloud/postWriter';
import { plainTextOf } from '@shared/presets/emphasis';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import { maxReadableWordsChars } from '@/utils/sundayPosts/picture/postWords';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';
import { DEFAULT_SUNDAY_POSTS_OPTIONS } from '@/utils/sundayPosts/records/postOptions';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { holdsScriptureReference } from '@/utils/sundayPosts/writing/citedReferences';
import { currentChurchName } from '../churchName';
import { templateInputOf } from '../making/renderPostPicture';
import { rewriteSocialPost } from '../making/rewriteSocialPost';
import { keepPassingOptions, type WordOption } from './passingOptions';

const limits = SOCIAL_REWRITE_LIMITS;
const UNNAMED_VERSE = 'Bible verse';

const logger = createRendererLogger('SundayPostsOtherWords');

interface Wording {
  words: string;
  caption: string;
}

/**
 * `opened` is the post as stored, while `design`, `words` and `caption` are passed beside it and
 * may differ from it.
 */
export interface WordedPost extends Wording {
  opened: SundayPost;
  design: PostDesign | null;
}

/**
 * Spreading counts code points and not UTF-16 units, so a cut cannot split an emoji's surrogate
 * pair in half.
 */
const cut = (text: string, most: number) => [...text.trim()].slice(0, most).join('');

/** Only these have words of the writer's on their picture. */
export function rewordsPicture({ opened, design }: Pick<WordedPost, 'opened' | 'design'>): boolean {
  return design !== null && SOCIAL_REWRITE_WORDS_TYPES.some((type) => type === opened.type);
}

/** The words of a verse never leave the computer; what it is called may. */
function verseReferenceOf({ words, design }: WordedPost): string {
  const line = design?.reference.trim();
  if (line) return cut(line, limits.referenceChars);

  const last = words.trim().split('\n').at(-1)?.trim() ?? '';
  // A last line that is too long is given up and not cut, because it may be part of the verse
  // itself. The neutral name is sent in its place.
  const isReference = holdsScriptureReference(last) && [...last].length <= limits.referenceChars;
  return isReference ? last : UNNAMED_VERSE;
}

/** The title that the first picture of a song's post bore. */
function songTitleOf({ opened, design }: WordedPost): string | undefined {
  if (opened.type !== 'song') return undefined;
  return (
    design?.titleBold ?? opened.design?.titleBold ?? (plainTextOf(opened.pictureText).trim() || undefined)
  );
}

function requestOf(post: WordedPost, shown: readonly WordOption[]): RewriteRequest {
  const { opened, design, words, caption } = post;
  const isVerse = opened.type === 'verse';
  const pictureText = isVerse ? verseReferenceOf(post) : plainTextOf(words);
  // For a verse, the picture text and the reference are the same string, which keeps the words
  // themselves out of both fields. A song sends its title separately and no reference.
  const reference = isVerse ? pictureText : opened.type === 'song' ? '' : (design?.reference ?? '');
  const title = songTitleOf(post);
  // Empty texts are removed before the limit is applied, so they take no places. Two options with
  // a picture text and a caption each give four items.
  const avoid = shown
    .flatMap((option) => [option.pictureText ?? '', option.caption])
    .filter(Boolean)
    .slice(0, limits.avoidItems)
    .map((text) => cut(text, limits.avoidChars));

  // Keys with undefined values are dropped from the request. The neutral verse name may stand as
  // the picture text, but is no real reference and is withheld from that field.
  return withoutUndefined<RewriteRequest>({
    postType: opened.type,
    mode: rewordsPicture(post) ? 'words-and-caption' : 'caption',
    writingStyle:
      useSundayPostsStore.getState().settings?.options.writingStyle ??
      DEFAULT_SUNDAY_POSTS_OPTIONS.writingStyle,
    pictureText: cut(pictureText, limits.pictureTextChars),
    caption: cut(caption, limits.captionChars),
    reference: reference === UNNAMED_VERSE ? undefined : cut(reference, limits.referenceChars) || undefined,
    song: title ? { title: cut(title, limits.songTitleChars) } : undefined,
    churchName: cut(currentChurchName() ?? '', limits.churchNameChars) || undefined,
    avoid: avoid.length > 0 ? avoid : undefined,
  });
}

/**
 * A missing picture text equals an empty one, so options for a caption alone compare by their
 * captions.
 */
const sameOption = (a: WordOption, b: WordOption) =>
  a.caption === b.caption && (a.pictureText ?? '') === (b.pictureText ?? '');

/** Asks the writer for new wordings of a post. None may come back; a failed call rejects. */
export async function askOtherWords(
  post: WordedPost,
  { current, shown }: { current: Wording; shown: readonly WordOption[] },
): Promise<WordOption[]> {
  const answer = await rewriteSocialPost(requestOf(post, shown));
  if (answer.status === 'failed') {
    logger.warn('Other words failed', { code: answer.code });
    throw new Error('The writer gave no other words');
  }

  const withPicture = rewordsPicture(post);
  // The present wording counts as known too, so the writer's repetition of it is not offered as
  // something new.
  const known: WordOption[] = [
    { caption: current.caption, ...(withPicture && { pictureText: current.words }) },
    ...shown,
  ];
  const fresh: WordOption[] = [];
  for (const option of answer.options) {
    const caption = option.caption.trim();
    const pictureText = option.pictureText?.trim() ?? '';
    const read: WordOption = { caption, ...(withPicture && { pictureText }) };
    // When the picture is reworded, an option needs both texts, and its picture text may not
    // contain an asterisk. Otherwise a caption is enough.
    const isWhole = caption !== '' && (!withPicture || (pictureText !== '' && !pictureText.includes('*')));
    // Comparing with `fresh` as well catches an option that appears twice within one answer.
    if (isWhole && ![...known, ...fresh].some((other) => sameOption(other, read))) fresh.push(read);
  }

  const title = songTitleOf(post);
  // The title and capacity matter just when a song's picture gets new words; with a caption alone,
  // the picture stays as it is.
  const song = title && withPicture ? { title, capacity: pictureCapacity(post) } : undefined;
  return keepPassingOptions(fresh.slice(0, SOCIAL_REWRITE_MAX_OPTIONS), { song });
}

/** The most characters that can be read on the post's picture. */
function pictureCapacity({ opened, design }: WordedPost): number {
  if (!design) return 0;
  // The template is built with empty words, as it serves here to measure the room that the design
  // leaves for text.
  const input = templateInputOf({ type: opened.type, design, words: '' });
  return maxReadableWordsChars(buildPostTemplateAndLift(input).template.data);
}
