import {
  type Active,
  DndContext,
  type DragEndEvent,
  type DragStartEvent,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { getEventCoordinates } from '@dnd-kit/utilities';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { BrowserDragPreview } from '@/components/library/cards/BrowserDragPreview';
import { useEscapeLayer } from '@/components/ui';
import type { Press } from '@/hooks/timeline/useCardGestures';
import { DragSession } from '@/services/timeline/drag/DragSession';
import { topLevelAmong } from '@/services/timeline/view/selectionActions';
import { type Drag, useDragStore } from '@/stores/timeline/view/dragStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { Draggable } from '@/utils/timeline/drag/dragModel';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { DragGhost, placeGhost } from './DragGhost';

const POINTER_OPTIONS = { activationConstraint: { distance: 6 } };
/** The timeline scrolls itself, and finds its drop places from its layout. */
const NO_AUTO_SCROLL = { enabled: false, layoutShiftCompensation: false };
/** The ghost announces the drop in the operator's words; the library's own announcements would read out ids. */
const silence = () => undefined;
const ACCESSIBILITY = {
  restoreFocus: false,
  announcements: { onDragStart: silence, onDragOver: silence, onDragEnd: silence, onDragCancel: silence },
};

/** A card of the service gives `draggable`; one of the library gives `slide`. */
interface DragData {
  draggable?: Draggable;
  slide?: DropSlideData;
  /** What a click on the card does. */
  click?(press: Press): void;
}

/** The card that a drag was begun on. */
const CARD = '[data-record-id], [data-browser-card]';

function dragOf({ id, data }: Active): Drag | undefined {
  const { draggable, slide }: DragData = data.current ?? {};
  if (slide)
    return { active: { id: String(id), sourceType: 'sidebar', slideType: slide.kind }, ids: [], slide };
  if (!draggable?.recordId) return undefined;

  const selected = topLevelAmong(useUnifiedStore.getState().selection.getSelectedIds());
  return { active: draggable, ids: selected.includes(draggable.recordId) ? selected : [draggable.recordId] };
}

/** The button is still down after Escape. Letting go over a card must not present it. */
function swallowComingClick(): void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };

  window.addEventListener('click', (event) => event.stopPropagation(), options);
  window.addEventListener('pointerup', () => setTimeout(() => listening.abort()), options);
  window.addEventListener('pointerdown', () => listening.abort(), options);
}

/** One drag-and-drop context around the library and the timeline. */
export function WorkspaceDndContext({ children }: { children: ReactNode }) {
  const sensors = useSensors(useSensor(PointerSensor, POINTER_OPTIONS));
  const drag = useDragStore((state) => state.drag);
  const [preview, setPreview] = useState<ReactNode>();
  const sessionRef = useRef<DragSession>(null);
  const ghostRef = useRef<HTMLDivElement>(null);

  // The sensor cancels on Escape. As a layer, the drag also holds off Delete and Undo.
  useEscapeLayer(drag !== null, swallowComingClick);
  useEffect(() => () => sessionRef.current?.end(), []);

  function onDragStart({ active, activatorEvent }: DragStartEvent): void {
    const started = dragOf(active);
    const pointer = getEventCoordinates(activatorEvent);
    const card = activatorEvent.target instanceof Element && activatorEvent.target.closest(CARD);
    if (!started || !pointer || !card) return;

    const windowWidth = window.innerWidth;
    setPreview(<BrowserDragPreview data={active.data.current} />);
    const press = { card: card.getBoundingClientRect(), at: activatorEvent.timeStamp };
    sessionRef.current = new DragSession(started, press, pointer, (point) => {
      if (ghostRef.current) placeGhost(ghostRef.current, point, windowWidth);
    });
  }

  function finish(how: 'drop' | 'end'): void {
    sessionRef.current?.[how]();
    sessionRef.current = null;
  }

  function onDragEnd({ active, activatorEvent }: DragEndEvent): void {
    const isClick = sessionRef.current?.isClick() ?? false;
    finish(isClick ? 'end' : 'drop');

    // The sensor has swallowed the click itself.
    const { click }: DragData = active.data.current ?? {};
    if (isClick && activatorEvent instanceof MouseEvent) click?.(activatorEvent);
  }

  return (
    <DndContext
      sensors={sensors}
      autoScroll={NO_AUTO_SCROLL}
      accessibility={ACCESSIBILITY}
      onDragStart={onDragStart}
      onDragEnd={onDragEnd}
      onDragCancel={() => finish('end')}
    >
      {children}
      {drag && <DragGhost ref={ghostRef} drag={drag} preview={preview} />}
    </DndContext>
  );
}
