/** What an accepted version says. A new one has the operator asked again. */
export const CURRENT_TOS_VERSION = '2026-11-02';
export const MIC_DISCLOSURE_VERSION = '2026-11-02';
export const RECORDING_CONSENT_PROMPT_VERSION = 'recording-consent-2026-10-02-r2';

/** The first start and the settings say the same of usage data. */
export const TELEMETRY_CONSENT_TEXTS = {
  purpose: 'find problems and make Orvane better',
  collected: 'which features are used, how long things take, and reports of errors',
  neverCollected: 'lyrics, Bible text, slides, media, sound or anyone’s name',
  notes: [
    'It is sent under a random number for this computer and, when you’re signed in, for your church.',
    'Orvane works the same either way.',
  ],
  label: 'Share usage data',
};

export const RECORDING_ROLE_TEXT = 'Only an owner or admin of your church can change this.';
