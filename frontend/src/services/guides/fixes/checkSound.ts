/*
 * Checks with the operator that sound reaches the computer, and explains how to unblock the
 * microphone. Listening yields either a word for what went wrong or a peak level, and a level only
 * counts once the operator confirms it. Silence is retried a limited number of times, while a
 * microphone that is blocked, missing or in use ends the check at once.
 */
import { isMacPlatform } from '@/utils/platform';
import { stopForAutoPilot } from './chooseSoundInput';
import { type FixContext, FixStopped } from './guidedFix';
import { checkPermission, listen } from './soundActions';

const MAX_TRIES = 2;

const BLOCKED_TEXT = isMacPlatform
  ? 'The computer is blocking the microphone. Open System Settings, then Privacy & Security, then Microphone, and turn on Orvane.'
  : 'Windows is blocking the microphone. Open Settings, then Privacy & security, then Microphone. Turn on microphone access, and allow desktop apps to use it.';

/** Answers whether the operator could unblock it. */
export async function explainBlockedMicrophone({ act, ask, say }: FixContext): Promise<boolean> {
  say(BLOCKED_TEXT);
  const answer = await ask('Is it turned on now?', [
    { id: 'done', label: 'I turned it on' },
    { id: 'help', label: 'I need help' },
  ]);
  if (answer === 'help') return false;

  // Asks the system again instead of relying on the operator's word. Only "denied" counts as
  // blocked; any other state lets the fix go on.
  const isBlocked = (await act(checkPermission)) === 'denied';
  if (isBlocked) say('It still looks blocked. Turn it on, then ask me again.');
  return !isBlocked;
}

async function confirmLevel({ ask, say }: FixContext, peakLevel: number): Promise<boolean> {
  say(`I picked up sound. The loudest it reached was ${peakLevel} out of 100.`);
  say(
    'If that number stays near zero while someone is talking, the sound is not reaching this computer yet.',
  );
  const answer = await ask('Did it pick up the talking or music?', [
    { id: 'yes', label: 'Yes, it did' },
    { id: 'no', label: 'No, barely anything' },
  ]);
  return answer === 'yes';
}

/** Proves that sound comes in. The advice is for when none does. */
export async function checkSoundComesIn(context: FixContext, advice: string): Promise<'fixed' | 'not-fixed'> {
  const { act, ask, say, step } = context;
  step('Listen');
  await ask(
    "Say a few words, or play something through the board. Tap Start, and I'll check for five seconds.",
    [{ id: 'start', label: 'Start' }],
  );

  // The loop has no end condition of its own: each round returns, throws or asks for another. With
  // two tries, a silent first round brings the advice and the question, and a silent second one
  // ends it.
  for (let attempt = 1; ; attempt += 1) {
    const heard = await act(listen);
    // Never returns, so from here on heard cannot be "listening".
    if (heard === 'listening') stopForAutoPilot(context);
    if (heard === 'busy') {
      say('Another app is using that microphone. Close it, then ask me again.');
      // Thrown, not returned, so that the whole fix stops here and no caller goes on with a
      // "not-fixed".
      throw new FixStopped();
    }
    if (heard === 'blocked' || heard === 'missing') {
      say(
        heard === 'blocked'
          ? BLOCKED_TEXT
          : "No sound input was found. Check that it's plugged in, then ask me again.",
      );
      return 'not-fixed';
    }
    // A level of 0 skips the question, as there is nothing to confirm. A "no" from the operator
    // counts as a failed try just like silence.
    if (heard.peakLevel > 0 && (await confirmLevel(context, heard.peakLevel))) {
      say('Good. Your sound is set up.');
      return 'fixed';
    }
    if (attempt === MAX_TRIES) {
      say("Still nothing coming in. We'll stop here for now.");
      return 'not-fixed';
    }

    say(advice);
    const answer = await ask('Want to try once more?', [
      { id: 'retry', label: 'Try again' },
      { id: 'stop', label: 'Stop for now' },
    ]);
    if (answer === 'stop') return 'not-fixed';
    say('Say a few words, or play something through the board now.');
  }
}
