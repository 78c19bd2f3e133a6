/*
 * Assembles the settings slice from its default values and four sets of actions. The actions share
 * one patcher bound to `settings`, so their changes are merged into a fresh copy of this slice,
 * which carries the action functions along with the values.
 */
import { slicePatcher } from '../slicePatcher';
import type { SetState } from '../unifiedState';
import { createConsentActions } from './consentActions';
import { createGuideActions } from './guideActions';
import { createPreferenceActions } from './preferenceActions';
import { createSeatActions } from './seatActions';
import { DEFAULT_SETTINGS, type Settings } from './settings';

export interface SettingsSlice
  extends Settings,
    ReturnType<typeof createPreferenceActions>,
    ReturnType<typeof createGuideActions>,
    ReturnType<typeof createConsentActions>,
    ReturnType<typeof createSeatActions> {}

export function createSettingsSlice(set: SetState): SettingsSlice {
  const patch = slicePatcher(set, 'settings');

  return {
    ...DEFAULT_SETTINGS,
    ...createPreferenceActions(patch),
    ...createGuideActions(patch),
    ...createConsentActions(patch),
    ...createSeatActions(patch),
  };
}
