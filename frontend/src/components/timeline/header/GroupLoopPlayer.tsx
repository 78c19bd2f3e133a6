/*
 * Shows a pill that either offers to loop a group or controls the loop that is playing or paused.
 * The loop store says which group is active, and the selection decides whether a paused loop still
 * counts; together they give one group and one flag, which pick the pill's contents. The buttons
 * call the loop services, and the results come back through the stores. The remaining time is read
 * in the innermost component, so a change of it doesn't render the outer ones.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { ChevronDown, Pause, Play, X } from 'lucide-react';
import { useRef } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { Button, cn, IconButton, OptionMenu } from '@/components/ui';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import {
  endGroupLoop,
  loopDurationOf,
  pauseGroupLoop,
  resumeGroupLoop,
  setGroupLoopDuration,
  startGroupLoop,
} from '@/services/timeline/view/groupLoop';
import { type GroupLoopState, useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { groupDisplayTitle } from '@/utils/timeline/itemTexts';

/**
 * Values are milliseconds, as the duration service takes them: 5 becomes 5000, labelled “5
 * seconds”.
 */
const DURATIONS = [2, 3, 5, 7, 10, 15, 20, 30, 60].map((seconds) => ({
  value: seconds * 1000,
  label: `${seconds} seconds`,
}));

/** The group that is selected itself, else that of the selected slide or of the live one. */
function groupToLoop(state: UnifiedState): GroupV3 | undefined {
  const { slides, groups } = state.timeline;
  const selectedId = state.selection.lastSelectedId ?? '';
  // A selected slide wins over the live one even when it lies in no group; the result is then
  // undefined and nothing is offered.
  const slide = slides.get(selectedId) ?? selectLiveCard(state);

  // The selected group is tried first, since it is no slide and has let the live card in above.
  return groups.get(selectedId) ?? groups.get(slide?.parentId ?? '');
}

/** A loop that was paused an hour ago must not come back when the operator wants the group that is selected now. */
function isLeftFor(
  state: UnifiedState,
  loop: Pick<GroupLoopState, 'activeGroupId' | 'playbackState'>,
): boolean {
  // Only a selected group counts. With a slide or nothing selected this is undefined, and the
  // paused loop stays on show.
  const selected = state.timeline.groups.get(state.selection.lastSelectedId ?? '');
  return loop.playbackState === 'paused' && selected !== undefined && selected.id !== loop.activeGroupId;
}

/**
 * Waiting for a video outranks a pause. Seconds are rounded up, so 4200 ms reads “Next: 5s” and
 * the last fraction still reads 1s, with “Ready” left for zero.
 */
function statusOf({ waitingForVideo, playbackState, remainingTimeMs }: GroupLoopState): string {
  if (waitingForVideo) return 'Playing video...';
  if (playbackState === 'paused') return 'Paused';
  return remainingTimeMs > 0 ? `Next: ${Math.ceil(remainingTimeMs / 1000)}s` : 'Ready';
}

export function GroupLoopPlayer() {
  // The selector builds a new object at every call; the shallow comparison keeps that from
  // counting as a change.
  const loop = useGroupLoopStore(
    useShallow(({ activeGroupId, playbackState }) => ({ activeGroupId, playbackState })),
  );
  const isLooping = useUnifiedStore((state) => loop.activeGroupId !== null && !isLeftFor(state, loop));
  // A looped group that has left the timeline gives undefined here, and so no pill.
  const group = useUnifiedStore((state) =>
    isLooping ? state.timeline.groups.get(loop.activeGroupId ?? '') : groupToLoop(state),
  );

  // A group without children has nothing to loop, so its pill is left out too.
  return group?.childIds.length ? <Pill group={group} isLooping={isLooping} /> : null;
}

/**
 * The inner element is as wide as its contents, and its measured width is set on the outer one.
 * That gives the CSS transition two lengths to move between when the contents change. A width of 0
 * becomes undefined and leaves the size to the layout.
 */
function Pill({ group, isLooping }: { group: GroupV3; isLooping: boolean }) {
  const contentRef = useRef<HTMLDivElement>(null);
  const { width } = useElementSize(contentRef);

  return (
    <div
      style={{ width: width || undefined }}
      className={cn(
        'h-8 shrink-0 overflow-clip rounded-full transition-[width] duration-350 ease-emphasized',
        isLooping ? 'bg-accent-soft' : 'bg-surface-3',
      )}
    >
      <div ref={contentRef} className="h-full w-max [&_button]:rounded-full [&_button]:-outline-offset-2">
        {isLooping ? (
          <LoopControls group={group} />
        ) : (
          <Button
            size="sm"
            variant="ghost"
            icon={Play}
            title={`Loop ${groupDisplayTitle(group)}`}
            data-tour="timeline.loop"
            onClick={() => startGroupLoop(group.id)}
            className="h-full animate-fade-in px-3"
          >
            Loop
          </Button>
        )}
      </div>
    </div>
  );
}

function LoopControls({ group }: { group: GroupV3 }) {
  const loop = useGroupLoopStore();
  const isPlaying = loop.playbackState === 'playing';
  const durationMs = loopDurationOf(group);
  // The ring divides by the duration asked for the current child, while the menu shows that of the
  // group. With 2000 of 5000 ms left the share is 0.4, and as the circle's pathLength is 1, the
  // dash covers two fifths of it.
  const share = loop.remainingTimeMs / loopDurationOf(group, group.childIds[loop.currentChildIndex]);

  return (
    <div className="flex h-full animate-fade-in items-center gap-1 pr-0.5 pl-1 text-caption tabular-nums">
      <svg
        aria-hidden
        viewBox="0 0 24 24"
        className={cn('size-6 -rotate-90', loop.waitingForVideo && 'animate-spin')}
      >
        <circle cx={12} cy={12} r={8} fill="none" strokeWidth={3} className="stroke-default" />
        <circle
          cx={12}
          cy={12}
          r={8}
          fill="none"
          strokeWidth={3}
          pathLength={1}
          strokeDasharray={`${loop.waitingForVideo ? 0.25 : share} 1`}
          className="stroke-focus"
        />
      </svg>
      <span dir="auto" className="max-w-32 truncate font-medium @max-[640px]:max-w-20">
        {groupDisplayTitle(group)}
      </span>
      <span className="min-w-13 text-secondary">{statusOf(loop)}</span>
      <span className="px-1 text-secondary">
        {loop.currentChildIndex + 1}/{group.childIds.length}
      </span>
      <span className="h-4 w-px bg-default" />

      <IconButton
        size="sm"
        icon={isPlaying ? Pause : Play}
        label={isPlaying ? 'Pause' : 'Resume'}
        aria-pressed={isPlaying}
        data-tour="timeline.loop-play"
        onClick={isPlaying ? pauseGroupLoop : resumeGroupLoop}
      />
      <OptionMenu
        ariaLabel="Time per slide"
        value={durationMs}
        options={DURATIONS}
        onChange={(chosenMs) => setGroupLoopDuration(group.id, chosenMs)}
        trigger={({ isOpen, triggerRef, toggle }) => (
          <Button
            ref={triggerRef}
            size="sm"
            variant="ghost"
            rightIcon={ChevronDown}
            title="Time per slide"
            aria-haspopup="menu"
            aria-expanded={isOpen}
            data-tour="timeline.loop-duration"
            onClick={toggle}
            className="gap-0.5 pr-1 pl-2 text-caption"
          >
            {durationMs / 1000}s
          </Button>
        )}
      />
      <span className="h-4 w-px bg-default" />
      <IconButton size="sm" icon={X} label="End loop" onClick={endGroupLoop} />
    </div>
  );
}
