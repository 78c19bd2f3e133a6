import { closeChat } from '@/stores/assistant/chatStore';
import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Ends a tour or walk-through, but no card: the operator has to answer those. */
export function stopTour(): void {
  const { active, dismiss } = useGuideStore.getState();
  if (active?.kind === 'tour' || active?.kind === 'workflow') dismiss();
}

const clearHighlight = () => useHighlightStore.getState().clear();

const DISMISSALS = new Map([
  [
    'all',
    () => {
      clearHighlight();
      stopTour();
    },
  ],
  ['highlight', clearHighlight],
  ['tour', stopTour],
  ['panel:help', closeChat],
  ['panel:preset-manager', () => usePresetManagerModal.getState().closePresetManager()],
  ['panel:settings', () => useUnifiedStore.getState().modals.closeSettings()],
]);

/** Answers false for what the assistant cannot put away. */
export function dismissTarget(target: string): boolean {
  const dismiss = DISMISSALS.get(target);
  dismiss?.();
  return dismiss !== undefined;
}
