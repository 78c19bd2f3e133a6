/*
 * Makes a lyric card sortable in its list and folds it open or shut as it comes and goes. The
 * sortable hook supplies the ref, style and pointer listeners of the inner div, while the list
 * item around it animates the height, so dragging and folding work on separate elements. The
 * starter card cannot be dragged.
 */
import { GripVertical } from 'lucide-react';
import { motion, useIsPresent, useReducedMotion } from 'motion/react';
import { cn, IconButton } from '@/components/ui';
import { useTimelineSortable } from '@/hooks/timeline/useTimelineSortable';
import { LyricCardView, type LyricCardViewProps } from './LyricCardView';

const FOLD_SECONDS = 0.25;
const FOLDED = { height: 0, opacity: 0, overflow: 'hidden' };
/**
 * Overflow turns visible only after the unfold, so the content is clipped while the height grows
 * but not afterwards.
 */
const UNFOLDED = { height: 'auto', opacity: 1, transitionEnd: { overflow: 'visible' } };

/** A card's place in the list. The pointer drags it from anywhere, the keyboard from its grip. */
export function SortableLyricCard(props: LyricCardViewProps) {
  const { card, isStarter } = props;
  // False while a removed card still folds away; the list item is inert then and takes no clicks
  // or focus.
  const isPresent = useIsPresent();
  const duration = useReducedMotion() ? 0 : FOLD_SECONDS;
  const { sortable, sortableProps, isDragging } = useTimelineSortable({
    id: card.uid,
    disabled: isStarter,
    dragStyle: 'flip',
  });

  const grip = (
    <IconButton
      ref={sortable.setActivatorNodeRef}
      icon={GripVertical}
      size="xs"
      label="Move section"
      title=""
      {...sortable.attributes}
      className="cursor-grab"
    />
  );

  return (
    <motion.li initial={FOLDED} animate={UNFOLDED} exit={FOLDED} transition={{ duration }} inert={!isPresent}>
      <div className="pb-2">
        <div
          ref={sortableProps.ref}
          style={sortableProps.style}
          {...sortable.listeners}
          className={cn(
            'rounded-md',
            isDragging && 'outline-1 -outline-offset-1 outline-strong outline-dashed *:opacity-0',
          )}
        >
          <LyricCardView {...props} grip={grip} />
        </div>
      </div>
    </motion.li>
  );
}
