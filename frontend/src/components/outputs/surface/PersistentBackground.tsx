/*
 * Feeds the background of the role's visible frame into a `BackgroundSlots` object and draws the
 * named slots from its store. `show` runs when the visible frame changes, and `preload` may run
 * earlier for the staged one. React renders what each slot holds, while the slots object is given
 * the elements themselves and drives their opacity.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { cn } from '@/components/ui';
import { joinsBarrier, useSurface } from '@/hooks/outputs/surfaceContext';
import { useBackgroundContinuity } from '@/hooks/outputs/useBackgroundContinuity';
import { useUpcomingMedia } from '@/hooks/outputs/useUpcomingMedia';
import { BackgroundSlots } from '@/services/outputs/background/BackgroundSlots';
import { backdropOf } from '@/services/outputs/background/backdrop';
import { LAYER_NAMES } from '@/services/outputs/surface/layerNames';
import { effectiveBackgroundCrossfadeMs, useTransitionsStore } from '@/stores/live/transitionsStore';
import { renditionOf } from '@/stores/screens/renditionSlice';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { type Rendition, surfaceIdOf } from '@/utils/playback/videoSurface';
import { BackgroundSlot } from './BackgroundSlot';

/** Draws the background under the frame gate, so that it plays on while the words above it change. */
export function PersistentBackground() {
  const surface = useSurface();
  const { kind, role, layerSync, videoMode } = surface;
  // Only a surface that joins the barrier follows the staged frame. The others select null and so
  // don't redraw when a slide is staged.
  const preloads = joinsBarrier(surface);
  const visible = useUnifiedStore((state) => state.outputs.frames[role]);
  const staged = useUnifiedStore((state) => (preloads ? state.outputs.staged[role] : null));

  const surfaceId = surfaceIdOf({ kind, outputType: role });
  // Shared by the hook below, which redraws on a change, and by the slots, which call it with the
  // store's state at that moment. Previews use the proxy whatever the render quality is.
  const selectRendition = (state: UnifiedState): Rendition =>
    kind === 'preview' ? 'proxy' : renditionOf(state.renderQuality, surfaceId);
  const rendition = useUnifiedStore(selectRendition);

  const [slots] = useState(
    () => new BackgroundSlots(layerSync, () => selectRendition(useUnifiedStore.getState())),
  );
  const state = useStore(slots.store);

  // The slots live as long as this component, so they are released when it unmounts.
  useLayoutEffect(() => () => slots.dispose(), [slots]);

  // Fade length and flip generation are read at the moment of the change. As dependencies they
  // would call `show` again for a frame that is already up.
  useLayoutEffect(() => {
    const durationMs = effectiveBackgroundCrossfadeMs(useTransitionsStore.getState());
    slots.show(backdropOf(visible), useUnifiedStore.getState().outputs.flipGeneration, durationMs);
  }, [slots, visible]);

  useLayoutEffect(() => {
    if (staged && useTransitionsStore.getState().waitForBackgroundReady) slots.preload(backdropOf(staged));
  }, [slots, staged]);

  // Passes null unless the video mode is live, so a surface in another mode offers no slot for
  // continuity.
  useBackgroundContinuity(slots, videoMode === 'live' ? state[state.front] : null, surfaceId, rendition);

  const rootRef = useRef<HTMLDivElement>(null);
  useUpcomingMedia(rootRef, surface, rendition);

  // Blending costs passes over the whole screen at every frame, and outside a fade only one slot is seen.
  const isFading = state.shown !== state.front;
  // Compared by key, so a slot still counts as visible when a new frame brings the same backdrop.
  const visibleKey = backdropOf(visible)?.key;

  return (
    <div ref={rootRef} data-persistent-background className="absolute inset-0 isolate">
      {LAYER_NAMES.map((name) => {
        const slot = state[name];

        // The slots add up, so two like pictures keep full brightness through a cross-fade.
        // `BackgroundSlots` sets their opacity.
        return (
          <div
            key={name}
            ref={(element) => slots.attach(name, element)}
            data-bg-slot={name}
            className={cn('absolute inset-0', isFading && 'mix-blend-plus-lighter')}
          >
            {slot && (
              <BackgroundSlot
                key={slot.id}
                slot={slot}
                isShown={name === state.shown}
                isVisible={slot.backdrop.key === visibleKey}
              />
            )}
          </div>
        );
      })}
    </div>
  );
}
