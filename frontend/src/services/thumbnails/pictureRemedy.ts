import { errorMessage } from '@shared/utils/errorName';

export type ThumbnailErrorState = 'PERMANENT_ERROR' | 'NO_PRESET_ID' | 'CHECK_FAILED' | 'REGENERATION_ERROR';

/** Each is tried once, so that a file that is there but cannot be decoded is not asked for without end. */
export type Remedy = 'reloaded' | 'retaken';

export interface RemedyOptions {
  /** Takes the picture again, and answers whether it did. */
  regenerate?(presetId: string): Promise<boolean>;
  onRegeneration?(presetId: string): void;
  onFatalError?(reason: string, presetId: string): void;
}

/** The next thing that can be done for a picture that does not load, or why there is none. */
export async function applyRemedy(
  presetId: string | undefined,
  tried: Remedy | undefined,
  { regenerate, onRegeneration, onFatalError }: RemedyOptions,
): Promise<{ remedy: Remedy } | { errorState: ThumbnailErrorState }> {
  if (!presetId) return { errorState: 'NO_PRESET_ID' };

  const giveUp = (reason: string, errorState: ThumbnailErrorState = 'PERMANENT_ERROR') => {
    onFatalError?.(reason, presetId);
    return { errorState };
  };
  if (tried === 'retaken') return giveUp('Regeneration failed');

  try {
    const check = await window.appAPI.presets.checkThumbnail(presetId);
    if (!check.success) return { errorState: 'CHECK_FAILED' };
    if (!check.needsRegen && !tried) return { remedy: 'reloaded' };
    if (!regenerate) return giveUp('No regenerate function provided');

    onRegeneration?.(presetId);
    return (await regenerate(presetId)) ? { remedy: 'retaken' } : giveUp('Regeneration failed');
  } catch (error) {
    return giveUp(errorMessage(error), 'REGENERATION_ERROR');
  }
}
