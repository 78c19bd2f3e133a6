/*
 * Draws the cloud button of the top bar and the popover that it opens. The sync model is reduced
 * by toneOf to one tone, which picks the symbol, its colour and the spoken label from TONES. The
 * open state lives here, and the button's ref and the panel id are shared with the popover to tie
 * the two together.
 */
import { CloudAlert, CloudCheck, CloudOff, CloudUpload, RefreshCw } from 'lucide-react';
import { useId, useRef, useState } from 'react';
import { cn, Icon } from '@/components/ui';
import { TopBarButton } from '@/components/workspace/TopBarButton';
import { useSyncPopoverModel } from '@/hooks/sync/useSyncPopoverModel';
import { useShowStore } from '@/stores/live/showStore';
import { SyncStatusPopover } from './SyncStatusPopover';

/**
 * The keys are also the return type of toneOf, so a new tone needs an entry here before it can be
 * returned.
 */
const TONES = {
  offline: { label: 'offline', icon: CloudOff, look: '' },
  error: { label: 'something failed', icon: CloudAlert, look: 'text-error' },
  attention: { label: 'needs attention', icon: CloudAlert, look: 'text-warning' },
  waiting: { label: 'not up to date', icon: CloudUpload, look: '' },
  syncing: { label: 'syncing', icon: RefreshCw, look: '' },
  idle: { label: 'up to date', icon: CloudCheck, look: '' },
};

/** Where cloud sync stands. There is no such button while nothing syncs on this computer. */
export function SyncStatusButton() {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const panelId = useId();
  const [isOpen, setOpen] = useState(false);
  // To draw the workspace at every frame holds up the slides.
  const isShowUnderWay = useShowStore((state) => state.isUnderWay);
  const { enabled, timeline, authRequired, ...model } = useSyncPopoverModel();
  // Being signed out keeps the button even when both kinds of sync are off, since the way to sign
  // in again is in its popover. The hooks all stand above this return.
  if (!enabled && !timeline.enabled && !authRequired) return null;

  const tone = toneOf(model);
  // While a show is under way the syncing symbol stays but stands still.
  const spins = tone === 'syncing' && !isShowUnderWay;
  // The summary's words are added only if the tone is the summary's own. A "waiting" summary
  // during a transfer becomes "syncing", and the label is then just "Cloud, syncing", without the
  // text about waiting.
  const { label, icon, look } = TONES[tone];
  // The symbol can only say that something is the matter.
  const detail = tone === model.summary.tone && tone !== 'idle' ? `: ${model.summary.label}` : '';
  return (
    <>
      <TopBarButton
        ref={triggerRef}
        icon={<Icon icon={icon} size={18} className={cn(look, spins && 'motion-safe:animate-spin')} />}
        label={`Cloud, ${authRequired ? 'signed out' : label + detail}`}
        data-tour="topbar.sync-status"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        aria-controls={isOpen ? panelId : undefined}
        onClick={() => setOpen(!isOpen)}
      />
      <SyncStatusPopover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        panelId={panelId}
      />
    </>
  );
}

/** What waits does not spin the symbol: only a transfer does. */
function toneOf({
  summary,
  rows,
  timelineRow,
  isOnline,
  cloudActivity,
}: Omit<
  ReturnType<typeof useSyncPopoverModel>,
  'enabled' | 'timeline' | 'authRequired'
>): keyof typeof TONES {
  // Being offline matters only if there is something to tell. With no rows, no timeline row and an
  // idle summary, an offline computer is not shown as offline.
  const hasNews = rows.length > 0 || timelineRow !== null || summary.tone !== 'idle';
  if (!isOnline && hasNews) return 'offline';
  // Trouble wins over a transfer, so a failure is not hidden behind the spinning symbol while
  // other items still sync.
  if (summary.tone === 'error' || summary.tone === 'attention') return summary.tone;
  return cloudActivity ? 'syncing' : summary.tone;
}
