/*
 * Draws a frame around the words and, while they are active, a bar with a grip and two size
 * buttons. The frame lets the pointer through, so the text beneath can still be clicked and typed
 * into; only the bar takes the pointer back. Dragging is left to the grip's props and resizing to
 * the draft.
 */
import type { Box } from '@shared/presets/node';
import { GripVertical, Minus, Plus } from 'lucide-react';
import type { Ref } from 'react';
import { cn, FLOATING_PANEL, Icon, IconButton } from '@/components/ui';
import { type PostEditDraft, stepTextScale } from '@/hooks/sundayPosts/editor/usePostEditDraft';
import type { WordsDrag } from '@/hooks/sundayPosts/editor/useWordsDrag';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';

/** The room that the bar needs beside the words. */
const BAR_ROOM_PX = 60;

interface WordsOverlayProps {
  /**
   * Attached to the frame, which stays mounted with a transparent outline while inactive, so the
   * drag can reach it at any time.
   */
  ref: Ref<HTMLDivElement>;
  /** In fractions of the picture. */
  box: Box;
  pictureHeight: number;
  isActive: boolean;
  textScale: PostDesign['textScale'];
  resize: PostEditDraft['resize'];
  gripProps: WordsDrag['gripProps'];
}

/**
 * Aligns the bar with the side the words are near, then puts it above them, below them, or inside
 * the frame if neither side has room. For x 0.1 and width 0.2 the centre is 0.2, so it aligns
 * left. At a height of 600, y 0.05 leaves 30 pixels above, too few; with a box height of 0.3 there
 * are 390 below, so it goes there.
 */
function barPlace({ x, y, width, height }: Box, pictureHeight: number): string {
  const centre = x + width / 2;
  const across = centre < 0.3 ? 'left-0' : centre > 0.7 ? 'right-0' : 'left-1/2 -translate-x-1/2';
  if (y * pictureHeight >= BAR_ROOM_PX) return cn(across, 'bottom-full mb-2');
  return cn(across, (1 - y - height) * pictureHeight >= BAR_ROOM_PX ? 'top-full mt-2' : 'top-1');
}

/** Frames the words while somebody is at them, with a bar to move and resize them. */
export function WordsOverlay({
  ref,
  box,
  pictureHeight,
  isActive,
  textScale,
  resize,
  gripProps,
}: WordsOverlayProps) {
  // Fractions become percentages, so the frame follows the picture's size without being measured.
  // In the bar, stepTextScale returning undefined means there is no further step that way, and the
  // button is disabled.
  const percent = (part: number) => `${part * 100}%`;

  return (
    <div
      ref={ref}
      data-stage-zone="words"
      className={cn(
        'pointer-events-none absolute rounded-sm outline-offset-2 transition-[outline-color]',
        isActive ? 'outline-2 outline-accent' : 'outline-2 outline-transparent',
      )}
      style={{
        left: percent(box.x),
        top: percent(box.y),
        width: percent(box.width),
        height: percent(box.height),
      }}
    >
      {isActive && (
        <div
          role="toolbar"
          aria-label="Words on the picture"
          data-tour="sundayposts.edit-words-bar"
          className={cn(
            'pointer-events-auto absolute z-(--z-raised) flex items-center gap-0.5 p-0.5',
            FLOATING_PANEL,
            barPlace(box, pictureHeight),
          )}
        >
          <div
            {...gripProps}
            className="grid size-[2rem] cursor-grab touch-none place-items-center rounded-sm text-secondary hover:bg-hover hover:text-primary"
          >
            <Icon icon={GripVertical} size={16} />
          </div>
          <IconButton
            icon={Minus}
            size="sm"
            label="Smaller words"
            disabled={stepTextScale(textScale, 'smaller') === undefined}
            onClick={() => resize('smaller')}
          />
          <IconButton
            icon={Plus}
            size="sm"
            label="Larger words"
            disabled={stepTextScale(textScale, 'larger') === undefined}
            onClick={() => resize('larger')}
          />
        </div>
      )}
    </div>
  );
}
