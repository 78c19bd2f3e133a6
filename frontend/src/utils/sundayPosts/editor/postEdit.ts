/*
 * Turns a stored post into the flat value that the editor changes, and that value back into a
 * design. editOfPost fills in the defaults, and sameEdit tells whether two such values differ.
 * designOfEdit also needs the post as it was opened, because `v`, size, frame and points are not
 * edited and are taken from there. Words, caption and due time are not fields of the design,
 * though the words help decide which title stays bold.
 */
import { plainTextOf } from '@shared/presets/emphasis';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { DEFAULT_LETTERING_LOOK, DEFAULT_POSITION } from '../picture/postPicture';
import { titleSpanIn } from '../picture/postWords';
import { designLiftFields, liftFromSaved, type TextLift } from '../picture/textLift';
import { fitDesignBytes, MAX_TITLE_BOLD_CHARS, type PostDesign } from '../records/postDesign';
import type { SundayPost } from '../records/sundayPost';

type EditedDesign = Pick<
  PostDesign,
  | 'position'
  | 'textScale'
  | 'font'
  | 'wordsAt'
  | 'wordsSide'
  | 'reference'
  | 'churchNameLine'
  | 'logo'
  | 'logoCorner'
  | 'backgroundId'
  | 'look'
  | 'wordsColour'
>;

/** All of a post that the editor changes. A plain value that is never changed itself. */
export interface PostEdit extends EditedDesign {
  words: string;
  caption: string;
  dueAt: string;
  spotAuto: boolean;
  lift: TextLift;
}

export function editOfPost({ pictureText, caption, dueAt, design }: SundayPost): PostEdit {
  // Unset fields are left out instead of being held as undefined, because rebaseEdit uses `in` to
  // see which fields were cleared.
  return withoutUndefined<PostEdit>({
    words: pictureText,
    caption,
    dueAt,
    position: design?.position ?? DEFAULT_POSITION,
    textScale: design?.textScale ?? 0,
    font: design?.font,
    wordsAt: design?.wordsAt,
    wordsSide: design?.wordsSide,
    spotAuto: design?.spotAuto ?? false,
    lift: liftFromSaved(design ?? {}),
    reference: design?.reference ?? '',
    churchNameLine: design?.churchNameLine ?? false,
    logo: design?.logo ?? false,
    logoCorner: design?.logoCorner ?? 'bottom-right',
    backgroundId: design?.backgroundId ?? null,
    look: design?.look ?? DEFAULT_LETTERING_LOOK,
    wordsColour: design?.wordsColour,
  });
}

export function sameEdit(a: PostEdit, b: PostEdit): boolean {
  // Sorted by field name, since edits put together in different ways may list equal fields in
  // another order, and JSON.stringify would show that as a difference. The keys inside nested
  // values are not sorted.
  const comparable = (edit: PostEdit) =>
    JSON.stringify(Object.entries(withoutUndefined(edit)).sort(([one], [other]) => (one < other ? -1 : 1)));
  return a === b || comparable(a) === comparable(b);
}

/** A song's title stays bold as long as the words hold it. */
function titleBoldOf(words: string, { type, design, pictureText }: SundayPost): string | undefined {
  // A bold title that the design already has is kept without being looked for in the words. Only a
  // song without one goes on to the search.
  if (design?.titleBold || type !== 'song') return design?.titleBold;

  const title = plainTextOf(pictureText).trim();
  // With the title 'Amazing Grace', the words 'We sang amazing grace together' hold it and it is
  // returned; the words 'Amazing Grace' alone are equal to it and give undefined. The spread
  // counts code points, so a simple emoji counts as one character and not two.
  const isTitle =
    title !== '' &&
    !title.includes('*') &&
    [...title].length <= MAX_TITLE_BOLD_CHARS &&
    title !== words.trim() &&
    titleSpanIn(words, title) !== null;
  return isTitle ? title : undefined;
}

/** The design to draw and to store; null for a post that has none. */
export function designOfEdit(edit: PostEdit, opened: SundayPost): PostDesign | null {
  const { design } = opened;
  if (!design) return null;

  // Taking caption and dueAt out by name keeps them from slipping into the design with the rest of
  // `edited`.
  const { words, caption: _caption, dueAt: _dueAt, spotAuto, lift, ...edited } = edit;
  return fitDesignBytes(
    withoutUndefined<PostDesign>({
      v: design.v,
      size: design.size,
      ...edited,
      ...(spotAuto && { spotAuto }),
      ...designLiftFields(lift),
      frame: design.frame,
      points: design.points,
      titleBold: titleBoldOf(words, opened),
    }),
  );
}
