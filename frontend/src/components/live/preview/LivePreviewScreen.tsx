/*
 * Places one role's picture at its box and, for a screen that is not the hero, covers it with a
 * button to click or drag. A click only reports the role through onSwap, so the parent decides
 * which screen becomes the hero. A drag carries the role in its drag data, and the screen that
 * receives the drop writes the new order straight to the dock store, without a parent callback.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import type { Box } from '@shared/presets/node';
import type { DragEvent } from 'react';
import { cn } from '@/components/ui';
import { useScreenName } from '@/hooks/live/useScreenName';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { NothingShownHint } from './PreviewBadges';
import { PreviewScreenView } from './PreviewScreenView';

/**
 * A private type tells a dragged screen from files, text or anything else dragged across the dock.
 */
const DRAGGED_SCREEN = 'application/x-orvane-screen';

interface LivePreviewScreenProps {
  role: OutputRole;
  box: Box;
  isHero: boolean;
  isLeaving: boolean;
  /**
   * Only makes the screen inert here; unlike isLeaving, it starts no fade.
   */
  isTuckedAway: boolean;
  /** Makes a dock screen recede while the pointer is outside the panel. */
  dimmingProps?: Record<string, string>;
  /** Absent while the screens are moving. */
  onSwap?(role: OutputRole): void;
}

/** One screen in its place. A dock screen is clicked to become the hero, and dragged to reorder the dock. */
export function LivePreviewScreen({
  role,
  box,
  isHero,
  isLeaving,
  isTuckedAway,
  dimmingProps,
  onSwap,
}: LivePreviewScreenProps) {
  const name = useScreenName(role);
  const isDimmed = useAutopilotControlStore((state) => state.isListening && !isHero);

  function allowDrop(event: DragEvent) {
    // During dragover the browser reveals the types but not the data, so the type is all that can
    // be checked. Without preventDefault the browser would refuse the drop.
    if (event.dataTransfer.types.includes(DRAGGED_SCREEN)) event.preventDefault();
  }

  function takeDroppedScreen(event: DragEvent) {
    const { dockOrder, reorderDock } = useScreenDockStore.getState();
    // Looking the text up in the dock order turns it back into a known role; empty or unknown data
    // finds nothing and the drop is ignored.
    const dragged = dockOrder.find((id) => id === event.dataTransfer.getData(DRAGGED_SCREEN));
    if (!dragged) return;

    // The index comes from the order before the removal, so the dragged screen takes the target's
    // old place. With A, B, C, dropping A on C inserts at 2 into B, C and gives B, C, A; dropping
    // C on A gives C, A, B. A drop on itself changes nothing.
    reorderDock(dockOrder.filter((id) => id !== dragged).toSpliced(dockOrder.indexOf(role), 0, dragged));
  }

  return (
    <div
      {...dimmingProps}
      data-preview-screen={role}
      data-tour={isHero ? 'livepreview.hero' : undefined}
      inert={isLeaving || isTuckedAway}
      className={cn(
        'absolute group-data-moving/stage:transition-all group-data-moving/stage:duration-(--anim-slow) ease-emphasized',
        !isHero && 'z-20',
      )}
      style={{ left: box.x, top: box.y, width: box.width, height: box.height }}
    >
      <div
        className={cn(
          'size-full transition duration-(--anim-normal) starting:scale-95 starting:opacity-0',
          isLeaving && 'scale-95 opacity-0',
        )}
      >
        <PreviewScreenView
          role={role}
          width={box.width}
          height={box.height}
          videoMode={isHero ? 'live' : 'thumbnail'}
          showPlaybackHealth={isHero}
          isDimmed={isDimmed}
        >
          {isHero && role !== 'CONFIDENCE' && <NothingShownHint role={role} />}
          {!isHero && (
            <button
              type="button"
              draggable
              aria-label={`Show ${name} large`}
              data-tooltip={name}
              className="absolute inset-0 cursor-pointer rounded-[inherit] -outline-offset-2 transition hover:inset-ring-2 hover:inset-ring-focus"
              onClick={() => onSwap?.(role)}
              onDragStart={(event) => event.dataTransfer.setData(DRAGGED_SCREEN, role)}
              onDragOver={allowDrop}
              onDrop={takeDroppedScreen}
            />
          )}
        </PreviewScreenView>
      </div>
    </div>
  );
}
