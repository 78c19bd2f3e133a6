/*
 * Draws a still sketch of the workspace from plain blocks, without props or state. AccountGate
 * shows it alone for the 'curtain' layer, and SignInShell lays it behind its panel.
 */
import { COLLAPSED_PANEL_WIDTH } from '@/stores/library/mediaPanelStore';

const BLOCK = 'rounded-lg bg-surface-1';

/** The outlines of the workspace that is about to open, with the middle kept clear for what lies over it. */
export function AppSilhouette() {
  // Hidden from screen readers and deaf to the mouse, as nothing in it can be used. The gradient
  // comes last so that it paints over the blocks: it is solid up to 30% of its radius and fully
  // clear from 75% outwards.
  return (
    <div aria-hidden className="pointer-events-none absolute inset-0 overflow-hidden bg-surface-0">
      <div className="flex size-full flex-col gap-2 p-2 opacity-70">
        <div className={`h-9 shrink-0 ${BLOCK}`} />
        <div className="flex min-h-0 flex-1 gap-2">
          <div className="flex min-w-0 flex-1 flex-col gap-2">
            <div className="flex min-h-0 flex-1 gap-2">
              <div className={`shrink-0 ${BLOCK}`} style={{ width: COLLAPSED_PANEL_WIDTH }} />
              <div className="grid min-w-0 flex-1 place-items-center">
                <div className={`aspect-video w-[78%] ${BLOCK}`} />
              </div>
            </div>
            <div className={`h-60 shrink-0 ${BLOCK}`} />
          </div>
          <div className={`w-80 shrink-0 ${BLOCK}`} />
        </div>
      </div>
      <div className="absolute inset-0 bg-[radial-gradient(circle_at_center,var(--color-surface-0)_30%,transparent_75%)]" />
    </div>
  );
}
