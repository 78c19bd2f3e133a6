import { sleep } from '@shared/utils/sleep';
import { checkDiskForSaving } from '@/services/saving/timelineSaving';
import { captureAndPersistThumbnail } from '@/services/thumbnails/presetPictures';
import { type EditorState, useEditorStore } from '@/stores/editor/editorStore';
import { notify, notifyError, notifyWarning } from '@/stores/notifications/notify';
import { usePresetStore } from '@/stores/presets/presetStore';
import { type Design, NEW_PRESET_NAME, saveRecordOf } from '@/utils/editor/document/design';
import { lacksMainText, saveRefusalOf } from '@/utils/editor/document/saveRules';
import { shortcutKeysFor } from '@/utils/editor/shortcuts';
import { createRendererLogger } from '@/utils/logger';
import { refusalOfPendingAdjust, requestCloseAdjust } from './adjust/adjustSession';
import { showNode } from './commands/selectionCommands';
import { finishTextEdit } from './textEditing';

export const presetSaveErrorToastId = 'preset-save-error';
const REFUSAL_TOAST = 'preset-validation-error';
const THUMBNAIL_WAIT_MS = 2000;

const log = createRendererLogger('PresetEditor');

interface SaveOptions {
  /**
   * For a save that the operator did not ask for. It interrupts nothing, writes the design even when it
   * breaks the rules, leaves the thumbnail owed, and rejects where another save would show a notice.
   */
  silent?: boolean;
}

/** Saves take turns, so that each writes the design as it is by then. Never rejects. */
let turn: Promise<unknown> = Promise.resolve();
let lastCapture = Promise.resolve();
/** The preset whose picture is older than its last silent save. */
let owedThumbnailId: string | null = null;

async function persistThumbnail(presetId: string): Promise<void> {
  try {
    const preset = await usePresetStore.getState().getPreset(presetId);
    if (preset) await captureAndPersistThumbnail(presetId, preset, { force: true, contentChanged: true });
  } catch (error) {
    log.warn('Thumbnail capture failed (non-critical)', error);
  }
}

function captureNow(): void {
  if (owedThumbnailId) lastCapture = persistThumbnail(owedThumbnailId);
  owedThumbnailId = null;
}

/** Takes the picture that a silent save left owed, once the saves under way have ended. */
export function captureOwedThumbnail(): void {
  void turn.then(captureNow);
}

/** Resolves when the last save's picture has been taken, or has kept the operator waiting long enough. */
export const awaitThumbnail = (): Promise<void> => Promise.race([lastCapture, sleep(THUMBNAIL_WAIT_MS)]);

/** Answers the preset's id. */
async function write(design: Design, presetId: string | null): Promise<string> {
  const library = usePresetStore.getState();
  const record = saveRecordOf(design);

  if (presetId) {
    await library.updatePreset(presetId, record);
    log.debug('Preset updated successfully');
    return presetId;
  }

  const created = await library.createPreset({ name: NEW_PRESET_NAME, description: '', ...record });
  if (!created.success) {
    log.error('Failed to create preset', created.error);
    throw new Error(created.error || 'Create failed');
  }

  log.debug('Preset created successfully');
  return created.data;
}

/** Tells the operator why, when the design may not be saved. */
function isRefused(design: Design): boolean {
  // An adjustment that could not be applied is not saved away unnoticed.
  const refusal = refusalOfPendingAdjust() ?? saveRefusalOf(design);

  if (refusal) {
    useEditorStore.setState({ saveStatus: 'error' });
    notifyWarning('Cannot save preset', { id: REFUSAL_TOAST, description: refusal.reason });
    if (refusal.culprit) showNode(refusal.culprit.layout, refusal.culprit.nodeId);
  } else {
    notify.dismiss(REFUSAL_TOAST);
  }
  return refusal !== undefined;
}

/** Asked once for as long as the design stays without its words. */
async function isMeantWithoutWords({ savedDesign, saveStatus, ...design }: EditorState): Promise<boolean> {
  const wasAnswered = saveStatus === 'saved' && lacksMainText(savedDesign);
  if (!lacksMainText(design) || wasAnswered) return true;

  const [content, box] = design.category === 'song' ? ['songs', 'Song Lyrics'] : ['verses', 'Verse Text'];
  return notify.confirm({
    title: 'Save without the words?',
    message: `This design has no ${box} box, so ${content} would show only its background on the screens.`,
    confirmLabel: 'Save anyway',
    cancelLabel: 'Keep editing',
  });
}

async function saveNow(opening: string, silent: boolean): Promise<boolean> {
  const isOpen = () => useEditorStore.getState().opening === opening;
  const isReady = () => isOpen() && useEditorStore.getState().isLoaded;
  if (isOpen() && !silent) await requestCloseAdjust();
  if (!isReady()) return false;

  const mayBeSaved =
    silent ||
    (!isRefused(useEditorStore.getState()) && (await isMeantWithoutWords(useEditorStore.getState())));
  const design = useEditorStore.getState();
  if (!mayBeSaved || !isReady()) return false;

  useEditorStore.setState({ saveStatus: 'saving' });
  try {
    const presetId = await write(design, design.presetId);

    owedThumbnailId = presetId;
    if (!silent) captureNow();

    notify.dismiss(presetSaveErrorToastId);
    if (isOpen()) useEditorStore.setState({ presetId, savedDesign: design, saveStatus: 'saved' });
    return isOpen();
  } catch (error) {
    log.error('Save error', error);
    void checkDiskForSaving();
    if (isOpen()) useEditorStore.setState({ saveStatus: 'error' });
    if (silent) throw error;

    notifyError("Couldn't save your changes.", {
      id: presetSaveErrorToastId,
      sticky: true,
      description: `Press ${shortcutKeysFor('save')} to try again.`,
    });
    return false;
  }
}

/** Answers whether the design was written. Edits made meanwhile stay unsaved. */
export function saveDocument({ silent = false }: SaveOptions = {}): Promise<boolean> {
  if (!silent) finishTextEdit();

  const { opening } = useEditorStore.getState();
  const saving = turn.then(() => saveNow(opening, silent));

  turn = saving.catch(() => {});
  return saving;
}
