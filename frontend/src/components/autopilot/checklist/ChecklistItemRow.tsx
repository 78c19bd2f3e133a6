/*
 * Draws one row of the service: grip, check box or plain glyph, title button, state or detail,
 * warning, live badge, remove button and the fold for its slides. It takes only an id and looks up
 * the rest itself. The timeline gives the item and its children, the ledger store gives the row
 * with its state, and the drag store tells whether something is about to drop into it. A click on
 * the box goes to serviceLedger with the plan item, and the new state comes back through the
 * store.
 */
import { getGroupChildren, isGroup } from '@shared/timeline/queries';
import { ChevronRight, GripVertical, TriangleAlert } from 'lucide-react';
import { memo, type ReactNode, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { LiveBadge } from '@/components/live/LiveBadge';
import { glyphOf, KIND_LOOKS } from '@/components/timeline/cards/kindLooks';
import { AuraBackground, ConfirmRemoveButton, cn, IconButton } from '@/components/ui';
import { slideButtonProps } from '@/services/autopilot/checklistActions';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { removeTimelineItemsWithUndo } from '@/services/timeline/removeWithUndo';
import { useServiceLedgerStore } from '@/stores/autopilot/serviceLedgerStore';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { useDragStore } from '@/stores/timeline/view/dragStore';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { stateLabelOf } from '@/utils/autopilot/checklistState';
import { ledgerRowOf, planItemOf } from '@/utils/autopilot/servicePlan';
import { describeItem } from '@/utils/timeline/itemTexts';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { ChecklistChildList } from './ChecklistChildList';
import { PlanCheckButton } from './PlanCheckButton';
import { RowTitle } from './RowTitle';

interface ChecklistItemRowProps {
  itemId: string;
  isGrid: boolean;
  /** What the item is moved by. */
  grip?: ReactNode;
  /**
   * Set for the copy that follows the pointer during a drag. It only adds a raised background and
   * a shadow.
   */
  isLifted?: boolean;
}

/** One item of the service. A song or a Bible passage can be ticked; the rest only keeps its place. */
export const ChecklistItemRow = memo(function ChecklistItemRow({
  itemId,
  isGrid,
  grip = <GripVertical size={14} className="text-tertiary" />,
  isLifted = false,
}: ChecklistItemRowProps) {
  // An id can belong to a group or to a slide that stands alone, so both maps are tried, groups
  // first.
  const item = useUnifiedStore(({ timeline }) => timeline.groups.get(itemId) ?? timeline.slides.get(itemId));
  // getGroupChildren is run on each store change. The shallow comparison keeps the earlier array
  // while its members are the same, so that other changes to the timeline do not draw this row
  // again.
  const children = useUnifiedStore(
    useShallow(({ timeline: { groups, slides } }) => getGroupChildren(itemId, groups, slides)),
  );
  // Has three outcomes: undefined while the ledger is not loaded, null when it is loaded but holds
  // no row for this item, and otherwise the row. The code below relies on the difference between
  // the first two.
  const knownRow = useServiceLedgerStore(({ isLoaded, rows }) =>
    isLoaded ? (rows.get(itemId) ?? null) : undefined,
  );
  // A live slide inside a group marks the row of its parent; one without a parent marks its own
  // row. With nothing live the left side is undefined, which equals no itemId.
  const isLive = useUnifiedStore((state) => {
    const slide = selectLiveCard(state);
    return (slide?.parentId ?? slide?.id) === itemId;
  });
  // Being the live card is not enough to be seen, as an output must be live too. Testing isLive
  // first keeps this false for the other rows, so they are not drawn again when an output goes on
  // or off.
  const isOnScreen = useUnifiedStore((state) => isLive && anyOutputLive(state));
  // Lights up for a drop into this group. A drop between rows has a place of type 'order' and does
  // not count here.
  const isDropTarget = useDragStore(
    ({ target }) =>
      target?.verdict === 'allowed' && target.place.type === 'group' && target.place.groupId === itemId,
  );
  const [isOpen, setOpen] = useState(false);
  // The item may leave the store while its row is still mounted. The return has to stay below the
  // hooks, whose number must not change between renders.
  if (!item) return null;

  // Read once, without subscribing. A subscription to the whole slides map would draw every row
  // again for a change to any slide.
  const { slides } = useUnifiedStore.getState().timeline;
  const { title, kind, detail } = describeItem(item, slides);
  // Pressing a group's title leads to its first child. A group without children leaves this
  // undefined, and then slideKey is undefined too.
  const firstSlide = isGroup(item) ? children[0] : item;
  // Null until the ledger has loaded, which shows the plain glyph instead of a check box. So no
  // state can be set before the known rows are there.
  const planItem = knownRow === undefined ? null : planItemOf(item, slides);
  // A loaded ledger without a row passes undefined here, so ledgerRowOf decides from the plan item
  // alone. Without a plan item the result is null, and the caption falls back to the detail.
  const row = planItem && ledgerRowOf(planItem, knownRow ?? undefined);
  const isSong = planItem?.kind === 'song';
  const isActive = row?.state === 'ACTIVE';
  const needsLabelWarning = isSong && isGroup(item) && item.songMetadata?.needsLabelWarning;

  const Glyph = glyphOf(item, kind);
  const { color } = KIND_LOOKS[kind];
  // Dims the text of what is still ahead. A row without a ledger state counts as ahead as well,
  // but the live row is not dimmed even if it is still PENDING.
  const isToCome = !isLive && (!row || row.state === 'PENDING');

  return (
    <div
      data-live-row={isLive || undefined}
      className={cn(
        'group/row relative isolate overflow-hidden rounded-md',
        isLifted && 'bg-raised shadow-popover',
        isActive && 'bg-accent-soft',
        isDropTarget && 'bg-accent-soft inset-ring-2 inset-ring-focus',
      )}
    >
      {isActive && <AuraBackground className="-z-1" />}

      <div className="flex h-11 items-center gap-1 pr-1 transition-colors hover:bg-hover">
        {grip}
        {row && planItem ? (
          <PlanCheckButton
            title={title}
            state={row.state}
            isSong={isSong}
            glyph={Glyph}
            color={color}
            onSetState={(state) => serviceLedger.markUserState(planItem, state)}
          />
        ) : (
          <span className="grid size-8 shrink-0 place-items-center">
            <Glyph size={16} style={{ color }} />
          </span>
        )}

        <div className={cn('flex min-w-0 flex-1 flex-col', isToCome && 'text-secondary')}>
          <RowTitle
            title={title}
            isButton={isGrid || !isGroup(item)}
            data-tour={isGrid ? 'aipanel.grid-row' : 'aipanel.plan-present'}
            {...slideButtonProps(
              {
                itemId,
                title,
                itemDetails: isOnScreen ? `${detail}, on screen now` : detail,
                slideKey: firstSlide && presentKeyOfSlide(firstSlide),
              },
              isGrid,
            )}
          />
          <span className="truncate text-caption text-tertiary">
            {(row && stateLabelOf(row.state, isSong)) || detail}
          </span>
        </div>

        {needsLabelWarning && (
          <span
            role="img"
            aria-label={`${title} has few section names`}
            data-tooltip={`${title} has few section names`}
            data-tour="aipanel.song-label-warning"
            className="grid size-5 shrink-0 place-items-center text-warning"
          >
            <TriangleAlert size={14} />
          </span>
        )}
        <span className="grid shrink-0 items-center justify-items-end *:[grid-area:1/1]">
          {isLive && (
            <LiveBadge className="transition-opacity group-focus-within/row:opacity-0 group-hover/row:opacity-0" />
          )}
          <ConfirmRemoveButton
            label={title}
            title="Remove from service"
            iconSize={14}
            data-tour="aipanel.plan-delete"
            onConfirm={() => removeTimelineItemsWithUndo([itemId])}
            className="opacity-0 transition-opacity group-focus-within/row:opacity-100 group-hover/row:opacity-100"
          />
        </span>
        {children.length > 0 && (
          <IconButton
            size="xs"
            icon={ChevronRight}
            label={`${isOpen ? 'Hide' : 'Show'} ${title} verses`}
            title={isOpen ? 'Hide slides' : 'Show slides'}
            data-tour="aipanel.plan-expand"
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
            className={cn('aria-expanded:bg-transparent', isOpen && 'rotate-90')}
          />
        )}
      </div>

      {isOpen && (
        <ChecklistChildList {...{ itemId, isGrid }} slides={children} airedIds={row?.airedChildIds ?? []} />
      )}
    </div>
  );
});
