/*
 * Holds an edit of one post, with its history, on top of the copy it was opened from. The setters
 * make a new edit out of the present one and push it, and the design handed out is worked out from
 * the present edit and the opened post. A shadow being tried is laid over that design without
 * entering the history. Meanwhile the store is told whether anything is unsaved, and a guard is
 * registered for as long as the editor is mounted.
 */
import { MAX_REFERENCE_CHARS } from '@cloud/sundayPosts';
import type { Point } from '@shared/presets/node';
import { useEffect, useMemo, useState } from 'react';
import { guardUnsavedWork } from '@/services/saving/unsavedWork';
import { settleUnsavedEdit } from '@/services/sundayPosts/editor/openPost';
import { atPoint, inBestSpot, inSpot, withSpotKept } from '@/services/sundayPosts/editor/wordsSpot';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import {
  canUndo,
  type EditHistory,
  endGesture,
  mapHistory,
  pushEdit,
  rebaseEdit,
  redoEdit,
  startGesture,
  startHistory,
  undoEdit,
} from '@/utils/sundayPosts/editor/editHistory';
import { designOfEdit, editOfPost, type PostEdit, sameEdit } from '@/utils/sundayPosts/editor/postEdit';
import {
  type LetteringLookId,
  type LogoCorner,
  normalizeLogoCorner,
  type WordsColour,
} from '@/utils/sundayPosts/picture/postPicture';
import type { WordsSpot } from '@/utils/sundayPosts/picture/postWords';
import type { TextLift } from '@/utils/sundayPosts/picture/textLift';
import { type PostDesign, TEXT_SCALE_STEPS } from '@/utils/sundayPosts/records/postDesign';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';

/**
 * One object, so that a rebase swaps the post and the history together and no render compares an
 * edit with the wrong copy.
 */
interface DraftState {
  /** What the draft is based on. */
  opened: SundayPost;
  /** A save has stored the new picture without its words. */
  isPictureAhead: boolean;
  history: EditHistory;
}

const startDraft = (post: SundayPost): DraftState => ({
  opened: post,
  isPictureAhead: false,
  history: startHistory(editOfPost(post)),
});

/**
 * Leaves the key out instead of setting it to undefined. A missing font or words colour is how the
 * draft says that none was chosen.
 */
function without<Field extends keyof PostEdit>(edit: PostEdit, field: Field): Omit<PostEdit, Field> {
  const { [field]: _dropped, ...rest } = edit;
  return rest;
}

/** The next larger or smaller size of the words, where there is one. */
export function stepTextScale(scale: PostDesign['textScale'], direction: 'smaller' | 'larger') {
  // From the first step, 'smaller' reads index 0 - 1 = -1, and from the last one 'larger' reads
  // past the end. Both give undefined, which resize takes as staying at the present size.
  return TEXT_SCALE_STEPS[TEXT_SCALE_STEPS.indexOf(scale) + (direction === 'larger' ? 1 : -1)];
}

/** As the line under the words is stored. A blank one is no line. */
export function tidiedReference(text: string): string {
  // Spreading splits the text by code points, so the cut cannot halve a surrogate pair. The second
  // trim takes off a space that the cut has left at the end.
  return [...text.trim()].slice(0, MAX_REFERENCE_CHARS).join('').trim();
}

type Change = (edit: PostEdit, opened: SundayPost) => PostEdit;

/** What the operator is making of a post, with everything that can be undone. Nothing here is saved. */
export function usePostEditDraft(post: SundayPost) {
  // Reads the post at the first render only. A newer copy has to come in through rebase, or it is
  // not noticed.
  const [state, setState] = useState(() => startDraft(post));
  /** A shadow that is only being tried. */
  const [triedLift, previewLift] = useState<TextLift | null>(null);
  const { opened, isPictureAhead, history } = state;
  const { present } = history;

  // The setters work from the state that React hands them, not from this render, so they can stay
  // the same for the life of the hook.
  const actions = useMemo(() => {
    // For changes of the history itself, such as undo or the bounds of a drag, which push no edit.
    const step = (change: (history: EditHistory) => EditHistory) =>
      setState((current) => ({ ...current, history: change(current.history) }));

    function edit(change: Change, key?: string) {
      // Taken outside the updater, which React may run twice. Only typed words and captions pass a
      // key along with the time.
      const now = Date.now();
      setState((current) => ({
        ...current,
        history: pushEdit(current.history, change(current.history.present, current.opened), now, key),
      }));
    }

    return {
      setWords: (words: string) =>
        edit((current, opened) => withSpotKept({ ...current, words }, opened), 'words'),
      setCaption: (caption: string) => edit((current) => ({ ...current, caption }), 'caption'),
      // One edit for both, so that an undo cannot part the words from the caption picked with
      // them.
      setWordsAndCaption: (words: string, caption: string) =>
        edit((current, opened) => withSpotKept({ ...current, words, caption }, opened)),
      resize: (direction: 'smaller' | 'larger') =>
        edit((current) => ({
          ...current,
          textScale: stepTextScale(current.textScale, direction) ?? current.textScale,
        })),
      /** Null for the look's own. */
      setFont: (font: string | null) =>
        edit((current) => ({ ...without(current, 'font'), ...(font && { font }) })),
      setWordsAt: (at: Point) => edit((current) => atPoint(current, at)),
      pickSpot: (spot: WordsSpot) => edit((current) => inSpot(current, spot)),
      pickBestSpot: () => edit(inBestSpot),
      startWordsDrag: () => step(startGesture),
      endWordsDrag: () => step(endGesture),
      /** Null takes it off the picture. */
      setLogo: (corner: LogoCorner | null) =>
        edit((current, { design }) => ({
          ...current,
          logo: corner !== null,
          ...(corner && { logoCorner: design ? normalizeLogoCorner(design.size, corner) : corner }),
        })),
      // Without a look the lettering stays as it is.
      setBackground: (backgroundId: string, look?: LetteringLookId) =>
        edit((current, opened) => withSpotKept({ ...current, backgroundId, ...(look && { look }) }, opened)),
      setWordsColour: (colour: WordsColour) =>
        edit((current) => ({
          ...without(current, 'wordsColour'),
          ...(colour !== 'auto' && { wordsColour: colour }),
        })),
      setLift(lift: TextLift) {
        // The design prefers a tried shadow to the chosen one, so a preview left standing would
        // hide the choice.
        previewLift(null);
        edit((current) => ({ ...current, lift }));
      },
      previewLift,
      // A blank text keeps the line that was there.
      setReference: (text: string) =>
        edit((current) => ({ ...current, reference: tidiedReference(text) || current.reference })),
      setChurchNameLine: (churchNameLine: boolean) =>
        edit((current, opened) => withSpotKept({ ...current, churchNameLine }, opened)),
      setDueAt: (dueAt: string) => edit((current) => ({ ...current, dueAt })),
      undo: () => step(undoEdit),
      redo: () => step(redoEdit),
      // Pushed like any other edit, so the reset can be undone too.
      resetAll: () => edit((_current, opened) => editOfPost(opened)),
      /** Moves the draft onto a newer copy of the post. */
      rebase(newer: SundayPost, { isPictureAhead }: { isPictureAhead: boolean }) {
        // The history is carried over to the newer post instead of started anew. A picture that is
        // ahead stays so through later rebases, whatever they pass.
        setState((current) => {
          const [before, after] = [editOfPost(current.opened), editOfPost(newer)];
          return {
            opened: newer,
            isPictureAhead: current.isPictureAhead || isPictureAhead,
            history: mapHistory(current.history, (edit) => rebaseEdit(edit, before, after)),
          };
        });
      },
    };
  }, []);

  // A picture that is ahead counts as unsaved even when the edit equals the post, since its words
  // are still to be stored.
  const isUnsaved = isPictureAhead || !sameEdit(present, editOfPost(opened));
  useEffect(() => useSundayPostsStore.getState().setEditingUnsaved(isUnsaved), [isUnsaved]);
  // The flag belongs to this editor and must not outlive it.
  useEffect(() => () => useSundayPostsStore.getState().setEditingUnsaved(false), []);
  useEffect(() => guardUnsavedWork(settleUnsavedEdit), []);

  const design = useMemo(
    () => designOfEdit(triedLift ? { ...present, lift: triedLift } : present, opened),
    [present, triedLift, opened],
  );

  // While a shadow is being tried, lift is still the chosen one and only design shows the other.
  return {
    ...actions,
    words: present.words,
    caption: present.caption,
    dueAt: present.dueAt,
    lift: present.lift,
    design,
    opened,
    isPictureAhead,
    canUndo: canUndo(history),
    canRedo: history.future.length > 0,
  };
}

export type PostEditDraft = ReturnType<typeof usePostEditDraft>;
