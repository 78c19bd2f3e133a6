/*
 * Offers the controls above the preview: the time of the post, undo and redo, the choice of
 * platform and a menu of further actions. Time, undo and reset work on the draft, while drawing,
 * copying and rewording go through the actions. Two rules decide what can be used: a lock removes
 * menu entries altogether, and a running action greys them out. A story has neither a caption to
 * copy nor a platform to choose, so it gets a plain label in place of the switch.
 */
import type { SocialPlatform } from '@cloud/sundayPosts';
import {
  Copy,
  Download,
  Ellipsis,
  ExternalLink,
  LoaderCircle,
  PenLine,
  RotateCcw,
  WandSparkles,
} from 'lucide-react';
import { IconButton, Menu, type MenuEntry, SegmentedControl } from '@/components/ui';
import { UndoRedoButtons } from '@/components/workspace/UndoRedoButtons';
import type { PostEditActions } from '@/hooks/sundayPosts/editor/usePostEditActions';
import type { PostEditDraft } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { postedLinks } from '@/utils/sundayPosts/wording/postActions';
import { PostTimeButton } from '../PostTimeButton';

/**
 * Declared as const so that the values stay the two literal names and not plain strings, which
 * lets the switch pass its choice to onPlatformChange.
 */
const PLATFORMS = [
  { value: 'instagram', label: TEXTS.previewInstagram },
  { value: 'facebook', label: TEXTS.previewFacebook },
] as const;

/**
 * These are worked out once by the editor and passed down, so the toolbar and the action bar
 * follow the same lock.
 */
interface PreviewToolbarProps {
  post: SundayPost;
  draft: PostEditDraft;
  actions: PostEditActions;
  isStory: boolean;
  isLocked: boolean;
  /** Its picture has no words yet. */
  isDrawBlocked: boolean;
  platform: SocialPlatform;
  onPlatformChange(platform: SocialPlatform): void;
}

/**
 * Builds the menu afresh on each render. An entry that does not apply is left in the array as
 * false, and the separators are always there. Links and copying the caption ignore both the lock
 * and a running action, since they change nothing in the post.
 */
function menuItems(
  props: PreviewToolbarProps,
  links: ReturnType<typeof postedLinks>,
  isEdited: boolean,
): MenuEntry[] {
  const { post, draft, actions, isStory, isLocked, isDrawBlocked } = props;
  // Any running action counts here, which is wider than the set that makes the menu button spin.
  const isBusy = actions.busy !== null;
  // Saving and remaking the picture need a design to draw from. A post with only a stored picture
  // gets neither entry. With a design but blank words the entries are shown, yet disabled through
  // isDrawBlocked.
  const canDraw = !isLocked && draft.design !== null;
  // The words of a story are those of the service.
  const canTryWords = !isLocked && !isStory && post.status !== 'skipped';

  return [
    ...links.map(({ label, url, dataTour }) => ({
      label,
      dataTour,
      icon: ExternalLink,
      // The result is discarded with void, so the menu does not wait for the page to open.
      onSelect: () => void window.appAPI.shell.openExternal(url),
    })),
    { type: 'separator' },
    canDraw && {
      label: TEXTS.savePicture,
      icon: Download,
      disabled: isBusy || isDrawBlocked,
      onSelect: actions.savePicture,
    },
    !isStory && { label: TEXTS.copyCaption, icon: Copy, onSelect: actions.copyCaption },
    { type: 'separator' },
    canTryWords && {
      label: TEXTS.tryOtherWords,
      icon: PenLine,
      disabled: isBusy,
      dataTour: 'sundayposts.try-other-words',
      onSelect: actions.tryOtherWords,
    },
    canDraw && {
      label: TEXTS.remake,
      icon: WandSparkles,
      disabled: isBusy || isDrawBlocked,
      onSelect: actions.remake,
    },
    { type: 'separator' },
    !isLocked && {
      label: TEXTS.resetAll,
      icon: RotateCcw,
      disabled: isBusy || !isEdited,
      onSelect: draft.resetAll,
    },
  ];
}

export function PreviewToolbar(props: PreviewToolbarProps) {
  const { post, draft, actions, isStory, isLocked, platform, onPlatformChange } = props;
  // Null until settings are there, or when they name no time zone.
  const timeZone = useSundayPostsStore((state) => state.settings?.timeZone ?? null);
  const accounts = useSundayPostsStore((state) => state.socialAccounts);
  // Reset is enabled by this flag, so an untouched draft shows the entry greyed out.
  const isEdited = useSundayPostsStore((state) => state.editingUnsaved);
  // Combined with canUndo and canRedo below: the buttons need both a step to go to and an editor
  // that is free.
  const canEdit = !isLocked && actions.busy === null;
  // Only these three turn the menu icon into a spinner. Any other action disables the entries but
  // leaves the icon as it is.
  const isMenuBusy = actions.busy === 'remake' || actions.busy === 'save' || actions.busy === 'words';

  return (
    <div className="flex flex-wrap items-center gap-1">
      <PostTimeButton
        dueAt={draft.dueAt}
        timeZone={timeZone}
        onChange={draft.setDueAt}
        disabled={!canEdit}
        dataTour="sundayposts.edit-when"
      />
      <UndoRedoButtons
        size="xs"
        tourPrefix="sundayposts.edit-"
        canUndo={canEdit && draft.canUndo}
        canRedo={canEdit && draft.canRedo}
        onUndo={draft.undo}
        onRedo={draft.redo}
      />
      <div className="ml-auto flex items-center gap-0.5">
        {isStory ? (
          <span className="text-control font-medium text-secondary">{TEXTS.storyLabel}</span>
        ) : (
          <SegmentedControl
            options={PLATFORMS}
            value={platform}
            onChange={onPlatformChange}
            ariaLabel={TEXTS.previewLabel}
            dataTour="sundayposts.edit-preview-switch"
          />
        )}
        <Menu
          ariaLabel={TEXTS.moreLabel}
          align="end"
          items={menuItems(props, postedLinks(post, accounts), isEdited)}
          trigger={(menu) => (
            <IconButton
              {...menu}
              icon={isMenuBusy ? LoaderCircle : Ellipsis}
              size="sm"
              label={TEXTS.moreLabel}
              aria-busy={isMenuBusy || undefined}
              data-tour="sundayposts.edit-more-menu"
              className="aria-busy:[&_svg]:motion-safe:animate-spin"
            />
          )}
        />
      </div>
    </div>
  );
}
