import { Monitor, X } from 'lucide-react';
import { useEffect, useId, useState } from 'react';
import { Button, cn, FLOATING_PANEL, Icon, IconButton } from '@/components/ui';
import { useIsPresentingLive } from '@/hooks/live/useIsPresentingLive';
import { useAssignDisplay } from '@/hooks/screens/useAssignDisplay';
import { isBootGuidePending } from '@/services/guides/bootGuides';
import { isShowUnderWay } from '@/services/live/show';
import { isGuideInTheWay, useGuideStore } from '@/stores/guides/guideStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { flashScreenNumber } from '@/stores/screens/flashScreenNumber';
import { type DisplayRecord, displayBrandLabel } from '@/stores/screens/outputRecords';
import type { ScreenRole } from '@/stores/screens/screenRoles';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isEscapeClaimed, markKeyEventHandled } from '@/utils/keyboard';
import { FlashButton } from './FlashButton';
import { ScreenRolePicker } from './ScreenRolePicker';

/**
 * Asks what a newly connected screen should show. It takes no focus: the service goes on beside it. The welcome may ask
 * the same, so it goes first, and the settings of the screens ask it beside each screen.
 */
export function NewScreenPrompt() {
  const display = useDisplaysStore((state) => state.pendingNewDisplay);
  const isHeldBack = useGuideStore(
    (guides) => isGuideInTheWay(guides) || (!guides.appReady && isBootGuidePending()),
  );
  const isAskedInSettings = useUnifiedStore(
    ({ modals }) => modals.settingsOpen && modals.activeSettingsTab === 'displays',
  );
  return display && !isHeldBack && !isAskedInSettings && <Prompt key={display.id} display={display} />;
}

function Prompt({ display }: { display: DisplayRecord }) {
  const titleId = useId();
  const { assign, notNow } = useAssignDisplay();
  const isLive = useIsPresentingLive();
  /** Null until the operator asks for something other than the audience screen. */
  const [otherRole, setOtherRole] = useState<ScreenRole | null>(null);
  const name = displayBrandLabel(display);

  useEffect(() => {
    if (!isLive) flashScreenNumber(display.id);
  }, [isLive, display.id]);

  // Not an escape layer, which would take the presenting keys from the workspace.
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      // During a show an Escape is hardly meant for a question that has just come up.
      if (event.key !== 'Escape' || isEscapeClaimed(event) || isShowUnderWay()) return;
      markKeyEventHandled(event);
      notNow([display]);
    }

    document.addEventListener('keydown', onKeyDown, true);
    return () => document.removeEventListener('keydown', onKeyDown, true);
  }, [display, notNow]);

  return (
    <section
      aria-labelledby={titleId}
      data-corner-prompt
      data-screen-question
      className={cn(
        FLOATING_PANEL,
        'fixed right-4 z-(--z-modal-high) w-90 animate-toast-in rounded-lg',
        // Clear of AutoPilot's microphone as long as that leaves it room, and of a large dialog's own buttons.
        'top-[min(anchor(--mic-area_bottom,3.75rem),100vh-24rem)] [body:has([aria-modal=true])_&]:top-38',
      )}
    >
      <div className="flex items-center gap-2.5 pt-3 pr-2.5 pl-4">
        <span className="grid size-8 place-items-center rounded-md bg-accent-soft text-accent-text">
          <Icon icon={Monitor} size={18} />
        </span>
        <h2 id={titleId} className="flex-1 text-small font-semibold">
          New screen found
        </h2>
        <IconButton icon={X} size="sm" label="Not now" onClick={() => notNow([display])} />
      </div>

      <div className="flex flex-col gap-2 p-4 pt-3">
        <div className="mb-1 flex items-center justify-between gap-3">
          <p role="status" className="text-control text-secondary">
            We found a new screen{name && `: ${name}`}. What should it show?
          </p>
          <FlashButton onFlash={() => flashScreenNumber(display.id)} />
        </div>

        {otherRole === null ? (
          <>
            <Button fullWidth onClick={() => assign(display.id, 'MAIN', name)}>
              Yes, use it for the congregation
            </Button>
            <Button fullWidth size="sm" variant="text" onClick={() => setOtherRole('UNASSIGNED')}>
              Use it for something else →
            </Button>
          </>
        ) : (
          <>
            <ScreenRolePicker value={otherRole} onChange={setOtherRole} />
            {/* The key makes it another button than the one just pressed, from which Tab would skip the choice. */}
            <Button
              key="use"
              fullWidth
              disabled={otherRole === 'UNASSIGNED'}
              onClick={() => assign(display.id, otherRole, name)}
            >
              Use this screen
            </Button>
          </>
        )}
      </div>

      <div className="border-t p-1.5">
        <Button fullWidth size="sm" variant="ghost" onClick={() => notNow([display])}>
          Not now
        </Button>
      </div>
    </section>
  );
}
