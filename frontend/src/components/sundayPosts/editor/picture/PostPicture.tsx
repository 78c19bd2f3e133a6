/*
 * Chooses how the picture of a post appears and keeps a frame of the right shape around it. A
 * fresh preview comes first, then the editing stage, then the stored picture, and last a line
 * saying there is none. The template for the stage is built here from the draft's design and words
 * and the chosen background, so an edit returns from the draft as a new template.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import { useEffect, useMemo } from 'react';
import type { PostEditDraft } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import { backgroundFor, ensurePostBackgrounds } from '@/services/sundayPosts/backgrounds/postBackgrounds';
import { templateInputOf } from '@/services/sundayPosts/making/renderPostPicture';
import { useAccountStore } from '@/stores/account/accountStore';
import { usePostBackgroundsStore } from '@/stores/sundayPosts/postBackgroundsStore';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import { buildPostAltText } from '@/utils/sundayPosts/picture/postAltText';
import { PictureEditStage } from './PictureEditStage';

interface PostPictureProps {
  draft: PostEditDraft;
  churchName: string | null;
  isLocked: boolean;
  isBusy: boolean;
  /** A picture that was just drawn, to be looked at. */
  previewUrl: string | null;
  /**
   * Called when the preview is clicked, to go back to the editable picture.
   */
  onShowCanvas(): void;
  /** As large as it is shown. */
  box: CanvasSize | null;
  shape: CanvasSize;
}

/** The picture of the post: to be changed, as it was drawn, or as it is stored. */
export function PostPicture(props: PostPictureProps) {
  const { draft, churchName, isLocked, isBusy, previewUrl, onShowCanvas, box, shape } = props;
  const { opened, design, words } = draft;
  const team = useAccountStore((state) => state.currentTeam);
  const backgrounds = usePostBackgroundsStore();
  const isEditable = design !== null && !isLocked;

  // The void keeps the promise from being returned, since React takes what an effect returns as
  // its cleanup function.
  useEffect(() => void ensurePostBackgrounds(), []);

  // Backgrounds and team are dependencies although the callback does not name them: a change in
  // either must rebuild the template. Without a design there is nothing to build, and without a
  // background id the source stays undefined.
  const drawn = useMemo(() => {
    if (!design) return null;
    const background = design.backgroundId ? backgroundFor(design.backgroundId, design.size) : undefined;
    const request = { type: opened.type, design, words, churchName: churchName ?? undefined };
    const { template } = buildPostTemplateAndLift(templateInputOf(request, background));
    return { template, backgroundSrc: background?.src };
  }, [design, words, churchName, opened.type, backgrounds, team]);

  // With a design, the text follows the draft's current words; otherwise it is the picture text of
  // the opened post.
  const altText = design
    ? buildPostAltText({ words, reference: design.reference, points: design.points })
    : opened.pictureText;

  // The order of the checks is the order of preference, and the first that fits wins.
  function content() {
    if (previewUrl && design) {
      return (
        <button
          type="button"
          aria-label={EDIT_POST_TEXTS.pictureOpenLabel}
          onClick={onShowCanvas}
          className="absolute inset-0"
        >
          <img src={previewUrl} alt={altText} className="size-full" />
        </button>
      );
    }
    // Waits for the measured box, because the stage needs its height in pixels. Until then the
    // stored picture fills in, if there is one, and the frame takes its proportions from the
    // shape: 4 by 5 at 400 pixels wide is 500 high.
    if (isEditable && drawn && box) {
      return (
        <PictureEditStage
          {...{ draft, design, churchName, isBusy }}
          template={drawn.template}
          backgroundSrc={drawn.backgroundSrc}
          pictureHeight={box.height}
        />
      );
    }
    // Also reached by a locked post, which shows what was stored and not a new drawing.
    if (opened.pictureUrl)
      return <img src={opened.pictureUrl} alt={altText} className="size-full object-contain" />;
    return (
      <p className="grid size-full place-items-center p-4 text-center text-caption text-tertiary">
        {EDIT_POST_TEXTS.noPicture}
      </p>
    );
  }

  return (
    <div
      data-tour="sundayposts.edit-picture"
      className="relative shrink-0 bg-surface-3"
      style={box ?? { width: '100%', aspectRatio: `${shape.width} / ${shape.height}` }}
    >
      {content()}
    </div>
  );
}
