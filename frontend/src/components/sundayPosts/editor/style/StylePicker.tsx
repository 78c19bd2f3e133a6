/*
 * Shows the picture styles as a grid of covers, with a button for another picture of the same
 * style. Choosing a different style hands the parent a background and that style's look, while the
 * button hands over a background alone. The selection is worked out from the background id on each
 * render, so nothing is stored here.
 */
import { Button, cn } from '@/components/ui';
import {
  backgroundFor,
  listPostStyles,
  nextBackgroundIn,
  type PostStyle,
  styleKeyOf,
} from '@/services/sundayPosts/backgrounds/postBackgrounds';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import type { LetteringLookId } from '@/utils/sundayPosts/picture/postPicture';

interface StylePickerProps {
  postId: string;
  backgroundId: string | null;
  disabled: boolean;
  /**
   * Without a look, the pick concerns the background alone.
   */
  onPick(backgroundId: string, look?: LetteringLookId): void;
}

/** The photos of a style that no other post of the church shows. */
function firstUnusedOf({ backgroundIds, cover }: PostStyle, postId: string): string {
  // Read through getState at the moment of the click, so the picker does not render again whenever
  // a post changes. The post being edited is left out, so its own picture does not count as taken.
  const used = useSundayPostsStore
    .getState()
    .posts.filter(({ id }) => id !== postId)
    .map(({ design }) => design?.backgroundId);
  // With pictures a, b and c, and a shown by another post, b is chosen; when all three are taken,
  // the cover is used again. Posts without a design add undefined, which matches no id.
  return backgroundIds.find((id) => !used.includes(id)) ?? cover;
}

export function StylePicker({ postId, backgroundId, disabled, onPick }: StylePickerProps) {
  const styles = listPostStyles();
  // Must come from this same array, because the grid finds the current style by comparing object
  // identity.
  const current = styles.find(({ key }) => key === styleKeyOf(backgroundId));

  function showAnother() {
    // No current style means no next picture, and nothing is picked. The button is also disabled
    // then, and when the style has fewer than two pictures.
    const next = current && nextBackgroundIn(current, backgroundId);
    if (next) onPick(next);
  }

  return (
    <div className="flex flex-col gap-2">
      <div role="group" aria-label={TEXTS.styleHeading} className="grid grid-cols-2 gap-2">
        {styles.map((style) => {
          // Clicking the current style does nothing, so the picture already chosen within it is
          // not replaced.
          const isCurrent = style === current;
          // May be missing, in which case the tile shows its plain surface above the name.
          const cover = backgroundFor(style.cover, 'square');
          return (
            <button
              key={style.key}
              type="button"
              aria-pressed={isCurrent}
              data-tour="sundayposts.style-option"
              disabled={disabled}
              onClick={() => !isCurrent && onPick(firstUnusedOf(style, postId), style.look)}
              className="group flex min-w-0 flex-col gap-1 text-left text-caption disabled:opacity-50"
            >
              <span className="h-14 w-full overflow-hidden rounded-sm bg-surface-3 outline-offset-1 group-enabled:group-hover:outline group-aria-pressed:outline-2 group-aria-pressed:outline-accent">
                {cover && <img src={cover.src} alt="" draggable={false} className="size-full object-cover" />}
              </span>
              <span className={cn('truncate', isCurrent && 'font-semibold')}>{style.name}</span>
            </button>
          );
        })}
      </div>
      <Button
        variant="secondary"
        size="sm"
        fullWidth
        data-tour="sundayposts.another-picture"
        disabled={disabled || !current || current.backgroundIds.length < 2}
        onClick={showAnother}
      >
        {TEXTS.anotherPicture}
      </Button>
    </div>
  );
}
