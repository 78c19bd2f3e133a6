/*
 * Lays out the notices, the toolbar and the preview of a post, either as a bare story picture or
 * inside a social card. Sizing runs in a circle: the card reports the height of everything around
 * the picture, that height is reserved when the picture box is fitted, and the box then sets the
 * card's width. The draft supplies the design and caption being edited, while the flags behind the
 * warnings come from the post. Pressing the button for changing the text raises a counter that
 * makes the caption editor open.
 */
import type { SocialPlatform } from '@cloud/sundayPosts';
import { type ReactNode, useRef, useState } from 'react';
import { Button, cn, InlineNotice } from '@/components/ui';
import type { PostDrawing } from '@/hooks/sundayPosts/editor/usePostDrawing';
import type { PostEditActions } from '@/hooks/sundayPosts/editor/usePostEditActions';
import type { PostEditDraft } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import { useStageFit } from '@/hooks/sundayPosts/editor/useStageFit';
import { geometryOfDesign } from '@/services/sundayPosts/editor/wordsSpot';
import { useAccountStore } from '@/stores/account/accountStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import { POST_SIZES } from '@/utils/sundayPosts/picture/postPicture';
import { howWordsFit } from '@/utils/sundayPosts/picture/wordsFit';
import { postPictureSize, type SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { PostPicture } from '../picture/PostPicture';
import { CaptionEditor } from './CaptionEditor';
import { SocialPostPreview } from './SocialPostPreview';

/**
 * Passed to the fit as the least width, so a low window does not shrink the picture without end;
 * the column scrolls when its content is too tall.
 */
const LEAST_PREVIEW_WIDTH = 210;
/**
 * Height set aside for the line under the picture, reserved just while there is such a line.
 */
const NOTE_HEIGHT = 32;

interface PostPreviewColumnProps {
  /** As the store holds it. */
  post: SundayPost;
  draft: PostEditDraft;
  drawing: PostDrawing;
  actions: PostEditActions;
  churchName: string | null;
  lockedNote: string | null;
  platform: SocialPlatform;
  isStory: boolean;
  toolbar: ReactNode;
}

/** What there is to say of the words on the picture. */
function wordsNote({ opened, design, words }: PostEditDraft): { text: string; isWarning: boolean } | null {
  // Without a design there is nothing to lay words on, so there is nothing to say.
  if (!design) return null;
  // Blank words return here, before the fit is worked out, so they get their own warning and not
  // one about size.
  if (!words.trim()) return { text: TEXTS.wordsNeeded, isWarning: true };

  // Overflowing words give a warning and shrunken words a mild remark; any other result gives no
  // note.
  const fit = howWordsFit(geometryOfDesign(opened.type, design, words));
  if (fit === 'tooMany') return { text: TEXTS.fitOverflows, isWarning: true };
  return fit === 'smaller' ? { text: TEXTS.fitShrunk, isWarning: false } : null;
}

/** The post among the things that ask to be looked at, dressed as it will be seen. */
export function PostPreviewColumn(props: PostPreviewColumnProps) {
  const { post, draft, drawing, actions, churchName, lockedNote, platform, isStory, toolbar } = props;
  const { design } = draft;
  const areaRef = useRef<HTMLDivElement>(null);
  // Stays 0 until the card first reports. That report comes from a layout effect, so the corrected
  // size can be rendered before the first paint.
  const [chromeHeight, setChromeHeight] = useState(0);
  // A counter and not a flag: each press gives a new value, so the editor can be opened again
  // after it was closed, with nothing to reset.
  const [captionRequest, setCaptionRequest] = useState(0);
  const logo = useAccountStore((state) => state.currentTeam?.logo);
  // Returns an element of the store's own list, so the selected reference changes only when the
  // store's does. Accounts that are not connected or have a blank name are passed over, and the
  // name shown then falls back to the church name.
  const account = useSundayPostsStore((state) =>
    state.socialAccounts?.find(
      (candidate) =>
        candidate.platform === platform && candidate.status === 'connected' && candidate.name.trim(),
    ),
  );
  // Tests for null, so the note carries the lock as well as its text. While locked, the check
  // warnings and the words note are left out and the caption is read-only.
  const isLocked = lockedNote !== null;
  // Any running action disables the buttons and the caption, but the spinner shows for the verse
  // action alone.
  const isBusy = actions.busy !== null;
  const note = isLocked ? null : wordsNote(draft);

  // The design decides the shape when there is one. Without it, a story takes the story size and
  // any other post the tall size.
  const shape = design
    ? postPictureSize({ pictureAspect: null }, design)
    : POST_SIZES[isStory ? 'story' : 'tall'];
  // A card with 180 px around its picture and a note reserves 180 + 32 = 212 px. A story has no
  // card, so it reserves 32 px with a note and 0 without, even if a card reported a height
  // earlier.
  const box = useStageFit(areaRef, shape, {
    leastWidth: LEAST_PREVIEW_WIDTH,
    reservedHeight: (isStory ? 0 : chromeHeight) + (note ? NOTE_HEIGHT : 0),
  });

  // Built once here because both layouts below show the same element, one bare and one inside the
  // card.
  const picture = (
    <PostPicture
      {...{ draft, churchName, isLocked, isBusy, box, shape }}
      previewUrl={drawing.previewUrl}
      onShowCanvas={drawing.hidePreview}
    />
  );

  return (
    <div
      data-platform={isStory ? undefined : platform}
      className="flex min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto p-3"
    >
      {post.flags.checkAWord && !isLocked && <InlineNotice tone="warning">{TEXTS.checkAWord}</InlineNotice>}
      {post.flags.checkVerse && !isLocked && (
        <InlineNotice tone="warning" data-tour="sundayposts.check-verse">
          <p>{TEXTS.checkVerse}</p>
          <div className="mt-2 flex gap-2">
            <Button
              size="sm"
              variant="secondary"
              loading={actions.busy === 'verse'}
              disabled={isBusy}
              onClick={actions.looksRight}
            >
              {TEXTS.looksRight}
            </Button>
            {!isStory && (
              <Button
                size="sm"
                variant="ghost"
                disabled={isBusy}
                onClick={() => setCaptionRequest(captionRequest + 1)}
              >
                {TEXTS.changeIt}
              </Button>
            )}
          </div>
        </InlineNotice>
      )}
      {lockedNote && <InlineNotice tone="info">{lockedNote}</InlineNotice>}
      {!isLocked && !design && <InlineNotice>{TEXTS.noDesign}</InlineNotice>}
      {toolbar}

      <div ref={areaRef} className="flex min-h-60 flex-1 flex-col items-center">
        {isStory ? (
          <div className="rounded-md shadow-popover">{picture}</div>
        ) : (
          <SocialPostPreview
            platform={platform}
            accountName={account?.name.trim() ?? churchName ?? ''}
            avatarUrl={logo?.thumbUrl ?? logo?.url}
            picture={picture}
            pictureBox={box}
            onChromeHeight={setChromeHeight}
            caption={
              <CaptionEditor
                accountName={account?.name ?? churchName ?? ''}
                showName={platform === 'instagram'}
                value={draft.caption}
                onChange={draft.setCaption}
                isReadOnly={isLocked}
                isDisabled={isBusy}
                editRequest={captionRequest}
              />
            }
          />
        )}
        {note && (
          <p
            role="status"
            className={cn('mt-2 text-center text-caption', note.isWarning ? 'text-warning' : 'text-tertiary')}
          >
            {note.text}
          </p>
        )}
      </div>
    </div>
  );
}
