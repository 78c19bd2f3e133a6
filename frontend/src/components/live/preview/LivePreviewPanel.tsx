/*
 * Lays out the live screens, one large and the rest in a dock, and keeps video controls tied to
 * the large one. The arrangement and the measured size go into one layout calculation, which gives
 * each screen its box, the stage its height and the controls their position. A change of
 * arrangement also starts a short moving phase, in which heights animate and swapping is off.
 */
import { isVideoSlide } from '@shared/frames/liveSlide';
import { OUTPUT_ROLES } from '@shared/frames/outputRole';
import { useEffect, useRef } from 'react';
import { useFocusDimming } from '@/hooks/library/useFocusDimming';
import { usePreviewArrangement } from '@/hooks/live/usePreviewArrangement';
import { usePreviewScreens } from '@/hooks/live/usePreviewScreens';
import { useSettling } from '@/hooks/live/useSettling';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import { useScreenDockStore } from '@/stores/live/screenDockStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { computePreviewLayout, PREVIEW_HEADER_HEIGHT, PREVIEW_PADDING } from '@/utils/live/previewLayout';
import { VideoControllerPill } from '../video/VideoControllerPill';
import { LivePreviewHeader } from './LivePreviewHeader';
import { LivePreviewScreen } from './LivePreviewScreen';
import { UnseenVideoPlayer } from './UnseenVideoPlayer';

/**
 * The height transition applies only while data-moving is set, and its own length comes from
 * --anim-slow. A value here shorter than that would cut the glide off.
 */
const MOVE_MS = 400;

interface LivePreviewPanelProps {
  /** The screens keep to the top and take only the height they need, instead of being centred. */
  fitContent?: boolean;
}

/** What the outputs show: one screen large, the others in a dock below it. */
export function LivePreviewPanel({ fitContent = false }: LivePreviewPanelProps) {
  const swapWithHero = useScreenDockStore((dock) => dock.swapWithHero);
  const shownScreens = usePreviewScreens();
  // Turned into a string below, so a new object with equal contents does not count as a move.
  const arrangement = usePreviewArrangement();
  const { activeScreenId, dockCollapsed, showVideoControls } = arrangement;
  const hasVideo = useUnifiedStore((state) => isVideoSlide(state.live.current));
  // With no shown screens this is true as well, since every() holds for an empty list.
  const isStageAlone = shownScreens.every((role) => role === 'CONFIDENCE');

  const rootRef = useRef<HTMLElement>(null);
  const { width, height } = useElementSize(rootRef);
  // The measured height is that of the whole section, so the header is taken off to leave what the
  // screens can use.
  const layout = computePreviewLayout({
    ...arrangement,
    width,
    height: height - PREVIEW_HEADER_HEIGHT,
    fitContent,
  });

  // The screens glide to a new arrangement, but follow a resize at once.
  const isMoving = useSettling(JSON.stringify(arrangement), MOVE_MS);

  const dimming = useFocusDimming({ defaultFocused: false, transitionDuration: 300 });

  const registeredVideos = useVideoControlStore((state) => state.registeredVideos);
  // Runs when another screen becomes the large one and when the map of videos is replaced, so a
  // video registered later is considered too. With no videos there is nothing to promote.
  useEffect(() => {
    if (registeredVideos.size > 0) useVideoControlStore.getState().promoteActiveByOutput(activeScreenId);
  }, [activeScreenId, registeredVideos]);

  return (
    <section
      ref={rootRef}
      aria-label="Live preview"
      className="flex h-full flex-col"
      {...dimming.containerProps}
    >
      <LivePreviewHeader />

      <div
        data-moving={isMoving || undefined}
        className="group/stage relative isolate shrink-0 overflow-hidden duration-(--anim-slow) ease-emphasized data-moving:transition-[height] not-data-moving:transition-none"
        style={{ height: layout.stageHeight }}
      >
        {OUTPUT_ROLES.map((role) => {
          // A role without a box is not drawn. One that has a box but is no longer among the shown
          // screens is drawn as leaving, and nothing is drawn until the width has been measured.
          const box = layout.screens[role];
          const isHero = role === activeScreenId;

          return (
            box &&
            width > 0 && (
              <LivePreviewScreen
                key={role}
                role={role}
                box={box}
                isHero={isHero}
                isLeaving={!shownScreens.includes(role)}
                isTuckedAway={dockCollapsed && !isHero}
                dimmingProps={isHero ? undefined : dimming.itemProps(role)}
                onSwap={isMoving ? undefined : swapWithHero}
              />
            )
          );
        })}

        {hasVideo && <UnseenVideoPlayer isNeeded={isStageAlone} />}

        {showVideoControls && (
          <div
            className="absolute inset-x-0 z-30 flex animate-fade-in justify-center"
            style={{ top: layout.controlsTop, paddingInline: PREVIEW_PADDING }}
          >
            <VideoControllerPill stageWidth={width} />
          </div>
        )}
      </div>
    </section>
  );
}
