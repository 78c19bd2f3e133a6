/*
 * Gathers the state of the workspace from many stores and from the page into one plain object for
 * the assistant. It is all read in one synchronous pass, so the fields describe the same moment.
 * Fields with nothing to tell are left null or undefined, and withoutEmptyFields takes them out
 * before the snapshot is sent.
 */
import { isScriptureKind } from '@shared/timeline/slideKinds';
import { WORKFLOW_REGISTRY } from '@/services/guides/workflowRegistry';
import { useGuidedFixStatusStore } from '@/stores/assistant/guidedFixStatusStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { useErrorCodeLog } from '@/stores/notifications/errorCodeLog';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { useCloudSyncStatusStore } from '@/stores/sync/cloudSyncStatusStore';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { selectIsAIPanelExpanded, usePanelLayoutStore } from '@/stores/workspace/panelLayoutStore';
import { listAnchors } from '@/utils/guides/anchors';

/**
 * Both limits bound the size of a snapshot, however many controls the page shows.
 */
const MAX_ANCHORS = 250;
const MAX_ANCHOR_STATES = 25;
const MEDIA_TAB = 'mediabrowser.tab-';

/**
 * Tells only the sort of slide: lyrics and song titles are both 'song', and whatever is neither
 * song nor scripture is 'plain'. Null means that nothing is current.
 */
function liveKindOf({ live: { current } }: UnifiedState): string | null {
  if (!current) return null;
  if (current.kind === 'songLyrics' || current.kind === 'songTitle') return 'song';
  return isScriptureKind(current.kind) ? 'scripture' : 'plain';
}

/**
 * Names one modal at most. If several are open, settings win over the preset manager, and that
 * wins over a new display.
 */
function openModal({ modals }: UnifiedState): string | null {
  if (modals.settingsOpen) return 'settings';
  if (usePresetManagerModal.getState().isOpen) return 'preset_manager';
  return useDisplaysStore.getState().pendingNewDisplay ? 'new_display' : null;
}

/** What the assistant must know of the workspace to answer about what the operator sees. It holds no word of a slide. */
export function takeContextSnapshot() {
  const state = useUnifiedStore.getState();
  const { isListening, inputSource } = useAutopilotControlStore.getState();
  const { isBrowserHidden, ...layout } = usePanelLayoutStore.getState();
  const sync = useCloudSyncStatusStore.getState();
  const presetManager = usePresetManagerModal.getState();
  const anchors = listAnchors();
  const isLive = selectIsPresentingLive(state);
  // The selector takes the whole layout, so the field that was split off above is put back.
  const isAutoPilotOpen = selectIsAIPanelExpanded({ isBrowserHidden, ...layout });

  // Anchor ids are made unique and sorted before the cut to 250, so that a mere change of order on
  // the page does not make two snapshots differ when contextSync compares them as text. Anchors
  // without a state are dropped before the 25 are counted. The media tab is what follows the
  // prefix in the id of the tab that is on: 'mediabrowser.tab-songs' gives 'songs'. Both live
  // fields carry the same value.
  return {
    theme: document.documentElement.dataset.theme,
    current_screen: 'main',
    active_panels: [...(isBrowserHidden ? [] : ['library']), ...(isAutoPilotOpen ? ['autopilot'] : [])],
    presentation: {
      is_live: isLive,
      is_presenting_live: isLive,
      current_slide: null,
      current_kind: liveKindOf(state),
    },
    autopilot_listening: isListening,
    last_error_codes: useErrorCodeLog.getState().entries.map(({ code }) => code),
    output_count: state.outputs.registeredLocalOutputs.size,
    visible_anchors: [...new Set(anchors.map(({ id }) => id))].sort().slice(0, MAX_ANCHORS),
    active_modal: openModal(state),
    settings_tab: state.modals.settingsOpen ? state.modals.activeSettingsTab : null,
    media_tab: anchors
      .find(({ id, state }) => id.startsWith(MEDIA_TAB) && state === 'on')
      ?.id.slice(MEDIA_TAB.length),
    preset_manager_tab: presetManager.isOpen ? presetManager.activeTab : null,
    selected_timeline_count: state.selection.selectedIds.size,
    input_source: inputSource,
    toggles: {
      autopilot_listening: isListening,
      output_live: isLive,
      online: useOnlineStatusStore.getState().isOnline,
      cloud_sync_enabled: sync.enabled,
      cloud_sync_active: sync.cloudActivity,
      media_panel_open: !isBrowserHidden,
      ai_panel_open: isAutoPilotOpen,
    },
    anchor_states: Object.fromEntries(
      anchors
        .filter(({ state }) => state !== undefined)
        .slice(0, MAX_ANCHOR_STATES)
        .map(({ id, state }) => [id, state]),
    ),
    available_workflows: [...WORKFLOW_REGISTRY.keys()],
    guided_fix: useGuidedFixStatusStore.getState().status,
  };
}

/** Without the fields that hold nothing. */
export function withoutEmptyFields(fields: object): Record<string, unknown> {
  // Only null and undefined go, and only at the top level: { theme: undefined, output_count: 0 }
  // becomes { output_count: 0 }. False, empty lists and nulls inside nested objects stay.
  return Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== null && value !== undefined),
  );
}
