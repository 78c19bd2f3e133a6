/*
 * Draws a group's header card: a cover picture on a small stack, the title, the kind and the slide
 * count. The group comes from the store by id, and the live card decides whether the cover and its
 * ring point at a slide hidden inside. One button under the content takes clicks, drags and double
 * clicks, while the renaming field and the song marks above it take their own.
 */
import { countOf } from '@shared/utils/countOf';
import { ChevronRight } from 'lucide-react';
import { memo, useEffect } from 'react';
import { LiveBadge } from '@/components/live/LiveBadge';
import { cn } from '@/components/ui';
import { useCardGestures } from '@/hooks/timeline/useCardGestures';
import { editGroup } from '@/services/timeline/view/cardActions';
import { handleGroupToggle } from '@/services/timeline/view/groupToggle';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { draggableOf } from '@/utils/timeline/drag/dragModel';
import { groupDisplayTitle, itemKindLabel } from '@/utils/timeline/itemTexts';
import { ItemTitle } from './ItemTitle';
import { KIND_LOOKS } from './kindLooks';
import { SlidePicture } from './SlidePicture';
import { SongMarks } from './SongMarks';

/** A group's cover in the strip. Closed, it shows the live slide when that is one of its own. */
export const GroupHeader = memo(function GroupHeader({ groupId }: { groupId: string }) {
  const group = useUnifiedStore((state) => state.timeline.groups.get(groupId));
  // Set only while the group is closed and the live card is one of its children. It holds a plain
  // id, so a change of live card elsewhere gives the same undefined and causes no redraw here.
  const hiddenLiveId = useUnifiedStore((state) => {
    const live = selectLiveCard(state);
    return live?.parentId === groupId && !group?.isExpanded ? live.id : undefined;
  });
  // With children a, b and c and b live, a closed group shows b; once expanded, hiddenLiveId is
  // undefined and the cover falls back to a, the first child.
  const cover = useUnifiedStore(({ timeline }) =>
    timeline.slides.get(hiddenLiveId ?? group?.childIds[0] ?? ''),
  );

  const { isSelected, isDragged, buttonProps } = useCardGestures(
    groupId,
    draggableOf(false, groupId),
    (event) => {
      useUnifiedStore.getState().selection.selectOnly(groupId);
      // A double click arrives as two clicks, with detail 1 and then 2. Skipping the second keeps
      // it from undoing the first one's toggle before editGroup runs.
      if (event.detail < 2) handleGroupToggle(groupId);
    },
  );

  // The void discards what the preload returns, since React would take an effect's return value
  // for a cleanup function.
  useEffect(() => void useUnifiedStore.getState().timeline.preloadGroupPresets(groupId), [groupId]);
  // Stays below the hooks, which must run in the same order even when the group has just been
  // removed.
  if (!group) return null;

  const title = groupDisplayTitle(group);
  const { kind, label } = itemKindLabel(group);
  const { icon: Glyph, color } = KIND_LOOKS[kind];

  // The button comes first and the content is laid over it with pointer events off, so a press on
  // the picture or the title still reaches the button.
  return (
    <div data-group-header className={cn('relative size-full transition-opacity', isDragged && 'opacity-35')}>
      <button
        type="button"
        aria-label={title}
        aria-expanded={group.isExpanded}
        {...buttonProps}
        onDoubleClick={() => editGroup(group)}
        className={cn(
          'absolute inset-0 rounded-md transition-colors hover:bg-hover',
          isSelected && 'ring-2 ring-focus',
        )}
      />

      <div className="pointer-events-none relative flex size-full flex-col px-2 pt-3 pb-1.5">
        <div className="relative aspect-video shrink-0">
          <span
            style={{ background: color }}
            className="absolute inset-x-4 -top-2 h-3 rounded-xs opacity-25"
          />
          <span
            style={{ background: color }}
            className="absolute inset-x-2 -top-1 h-3 rounded-xs opacity-50"
          />
          <div
            className={cn(
              'absolute inset-0 overflow-hidden rounded-sm bg-screen shadow-control',
              hiddenLiveId && 'ring-3 ring-live',
            )}
          >
            {cover && <SlidePicture slide={cover} />}
          </div>
          <div className="absolute inset-x-1 top-1 flex gap-1">
            <SongMarks group={group} />
            {hiddenLiveId && <LiveBadge className="ml-auto" />}
          </div>
        </div>

        <div className="flex min-h-0 flex-1 flex-col justify-center gap-0.5 pt-1.5">
          <div className="flex items-center">
            <ItemTitle itemId={groupId} title={title} />
          </div>
          <div className="flex items-center gap-1 text-caption text-secondary">
            <Glyph size={12} style={{ color }} className="shrink-0" />
            <span className="flex-1 truncate">
              {label} · {countOf(group.childIds.length, 'slide')}
            </span>
            <ChevronRight
              size={14}
              className={cn('-mr-0.5 shrink-0 transition', group.isExpanded && 'rotate-180')}
            />
          </div>
        </div>
      </div>
    </div>
  );
});
