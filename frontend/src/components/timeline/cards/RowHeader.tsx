/*
 * Draws the title line of a grid row, for a group or for a loose slide. The item is looked up by
 * id in both collections, and describeItem turns it into the texts shown. A full-size button
 * beneath the content selects and drags the row, and the chevron folds it through the grid view's
 * store.
 */
import { isGroup } from '@shared/timeline/queries';
import { ChevronDown, GripVertical } from 'lucide-react';
import { memo } from 'react';
import { LiveBadge } from '@/components/live/LiveBadge';
import { cn, IconButton } from '@/components/ui';
import { useCardGestures } from '@/hooks/timeline/useCardGestures';
import { editGroup } from '@/services/timeline/view/cardActions';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { draggableOf } from '@/utils/timeline/drag/dragModel';
import { describeItem } from '@/utils/timeline/itemTexts';
import { ItemTitle } from './ItemTitle';
import { glyphOf, KIND_LOOKS, tintOf } from './kindLooks';
import { SongMarks } from './SongMarks';

const state = useUnifiedStore.getState;

/** The title line of an item in the grid, by which the item is selected and moved. */
export const RowHeader = memo(function RowHeader({ itemId }: { itemId: string }) {
  // Groups are tried first, so one id prop serves both kinds of row.
  const item = useUnifiedStore(({ timeline }) => timeline.groups.get(itemId) ?? timeline.slides.get(itemId));
  const isFolded = useUnifiedStore(({ gridView }) => gridView.foldedItemIds.has(itemId));
  // Compares the row with the live slide's parent, or with the slide itself when it is loose: a
  // live s2 inside g1 marks row g1, and a loose live s9 marks row s9. An unfolded row shows no
  // badge, as its slide card carries one.
  const hidesLiveSlide = useUnifiedStore((store) => {
    const slide = selectLiveCard(store);
    return isFolded && (slide?.parentId ?? slide?.id) === itemId;
  });
  const { isSelected, isDragged, buttonProps } = useCardGestures(itemId, draggableOf(true, itemId), () =>
    state().selection.selectOnly(itemId),
  );
  if (!item) return null;

  // The slides are read at render time without subscribing, so this read alone does not redraw the
  // row when some slide changes.
  const { title, kind, detail } = describeItem(item, state().timeline.slides);
  const { color } = KIND_LOOKS[kind];
  const Glyph = glyphOf(item, kind);
  // Undefined for a loose slide, which turns off both the double click to edit and the song marks.
  const group = isGroup(item) ? item : undefined;

  return (
    <div data-row-header className={cn('group relative size-full', isDragged && 'opacity-35')}>
      <button
        type="button"
        aria-label={`${title}, ${detail}`}
        {...buttonProps}
        onDoubleClick={() => group && editGroup(group)}
        className="absolute inset-0 cursor-grab rounded-lg"
      />

      <div className="pointer-events-none relative flex size-full items-center gap-2 pr-1.5 pl-2.5">
        <span
          style={{ color, background: tintOf(kind, 16) }}
          className="grid size-5.5 shrink-0 place-items-center rounded-sm"
        >
          <Glyph size={13} />
        </span>
        <ItemTitle itemId={itemId} title={title} className={cn(isSelected && 'text-accent-text')} />
        <span className="shrink-0 text-caption text-tertiary">{detail}</span>
        {group && <SongMarks group={group} />}
        {hidesLiveSlide && <LiveBadge />}

        <GripVertical
          size={14}
          className="ml-auto shrink-0 text-tertiary opacity-0 group-hover:opacity-100"
        />
        <IconButton
          icon={ChevronDown}
          size="xs"
          label={`${isFolded ? 'Show' : 'Hide'} the slides of ${title}`}
          title={isFolded ? 'Show slides' : 'Hide slides'}
          onClick={() => state().gridView.toggleItemFolded(itemId)}
          className={cn('pointer-events-auto', isFolded && '-rotate-90')}
        />
      </div>
    </div>
  );
});
