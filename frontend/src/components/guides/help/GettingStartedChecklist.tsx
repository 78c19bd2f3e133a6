/*
 * Lists the first tasks with their progress, a video link for each and a "Show me" button for
 * those not yet done. The tasks are a fixed table whose show functions start a tour, open the
 * import window or put up a hint. The progress hook tells which keys are done, and once it says
 * complete, one sentence replaces the list.
 */
import { Circle, CircleCheck } from 'lucide-react';
import { VideoHelpLink } from '@/components/settings/VideoHelpLink';
import { Button, cn, Icon } from '@/components/ui';
import { useGettingStartedProgress } from '@/hooks/guides/useGettingStartedProgress';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { guideController } from '@/services/guides/guideController';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * The keys are also used to look up the done flags, so a new entry needs a matching key in the
 * progress hook. The const assertion keeps them as literals, which lets the compiler check that
 * lookup.
 */
const GETTING_STARTED_ITEMS = [
  {
    key: 'screen',
    label: 'Set up your screen',
    videoId: 'connect-screen',
    show: () => guideController.startTour('setup-displays', { force: true }),
  },
  {
    key: 'songs',
    label: 'Bring in your songs',
    videoId: 'import-songs',
    // No tour here: the import window itself is where the task is done.
    show: () => useUnifiedStore.getState().modals.setShowSmartImportModal(true),
  },
  {
    key: 'verse',
    label: 'Find a verse',
    videoId: 'find-verse',
    show: () => guideController.startTour('create-first-slide', { force: true }),
  },
  {
    key: 'service',
    label: "Build this Sunday's service",
    videoId: 'build-service',
    // A hint is enough for this task, since it happens in one place. It is anchored to the
    // timeline by the same kind of id that tours and hints use to find their target.
    show: () =>
      guideController.showHint({
        id: 'getting-started.service',
        anchorId: 'timeline.strip',
        title: 'Build your service here',
        body: 'Drag songs from the Songs tab and verses from the Bible tab onto the timeline, in the order you will use them.',
      }),
  },
  {
    key: 'practice',
    label: 'Try a practice run',
    videoId: 'practice-run',
    // Points at the same anchor as the service hint but has an id of its own, which makes it a
    // separate request.
    show: () =>
      guideController.showHint({
        id: 'getting-started.practice',
        anchorId: 'timeline.strip',
        title: 'Try a practice run',
        body: 'Click any slide on the timeline to show it on the screen.',
      }),
  },
] as const;

/** The first tasks, each with a way to be shown how. Not while a congregation is watching. */
export function GettingStartedChecklist({ onClose }: { onClose(): void }) {
  // Both hooks run on every render, ahead of the early return, so the order of hooks stays the
  // same when the presentation goes live or ends.
  const { done, doneCount, total, complete } = useGettingStartedProgress();
  if (useIsPresentingLive()) return null;

  return (
    <section data-tour="helpdrawer.getting-started" className="flex flex-col gap-2">
      <div className="flex items-baseline justify-between">
        <h3 className="text-small font-semibold">Getting started</h3>
        {!complete && (
          <span className="text-caption text-tertiary">
            {doneCount} of {total}
          </span>
        )}
      </div>

      {complete ? (
        <p className="text-control text-secondary">You're all set.</p>
      ) : (
        <ul className="flex flex-col">
          {GETTING_STARTED_ITEMS.map(({ key, label, videoId, show }) => (
            <li key={key} className="flex min-h-8.5 items-center gap-2.5">
              <Icon
                icon={done[key] ? CircleCheck : Circle}
                size={16}
                className={done[key] ? 'text-success' : 'text-tertiary'}
              />
              <span className={cn('min-w-0 flex-1 text-control', done[key] && 'text-tertiary')}>
                {label}
                {done[key] && <span className="sr-only">, done</span>}
              </span>
              <VideoHelpLink videoId={videoId} />
              {!done[key] && (
                <Button
                  size="sm"
                  variant="text"
                  className="-mr-2.5"
                  aria-label={`Show me: ${label}`}
                  onClick={() => {
                    // Help closes first, so that it does not stand in front of what the tour, the
                    // hint or the import window is about to show.
                    onClose();
                    show();
                  }}
                >
                  Show me
                </Button>
              )}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
