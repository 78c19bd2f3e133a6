/*
 * Draws the slides of one item as an indented list of buttons. Each slide gets a title and a key,
 * and slideButtonProps turns these, with isGrid, into the props that make the button work. The
 * list keeps no state: whoever renders it decides when it is open and passes in the slides and the
 * ids that have aired.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { Check } from 'lucide-react';
import { slideButtonProps } from '@/services/autopilot/checklistActions';
import { timelineItemDisplayTitle } from '@/utils/timeline/itemTexts';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';

interface ChecklistChildListProps {
  itemId: string;
  slides: readonly SlideV3[];
  /**
   * Compared with slide.id. An empty list gives every slide the small dot instead of the tick.
   */
  airedIds: readonly string[];
  isGrid: boolean;
}

/** The slides of an item. Those that have been on the screens carry a tick. */
export function ChecklistChildList({ itemId, slides, airedIds, isGrid }: ChecklistChildListProps) {
  return (
    <ul className="mt-0.5 mb-1.5 ml-10 border-l pl-2">
      {slides.map((slide) => {
        // An empty display title becomes 'Slide', so the button has text to show and the key props
        // have a name.
        const title = timelineItemDisplayTitle(slide) || 'Slide';

        return (
          <li key={slide.id}>
            <button
              type="button"
              {...slideButtonProps({ itemId, title, slideKey: presentKeyOfSlide(slide) }, isGrid)}
              className="flex h-7 w-full items-center gap-2 rounded-sm px-1.5 text-left text-control text-secondary transition-colors hover:bg-hover hover:text-primary"
            >
              <span className="grid w-3.5 shrink-0 place-items-center">
                {airedIds.includes(slide.id) ? (
                  <Check role="img" aria-label="Shown" size={13} strokeWidth={3} className="text-success" />
                ) : (
                  <span className="size-1 rounded-full bg-tertiary" />
                )}
              </span>
              <span dir="auto" className="truncate">
                {title}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
