/*
 * Leads the operator from silence to an input that AutoPilot hears. It deals with listening and a
 * denied permission first, then asks how the sound arrives and hands over to the phone, this
 * computer's microphone or the sound board. The last two end with a check that sound really comes
 * in, while the phone path trusts the autopilot store. What is said, asked and done goes through
 * the `FixContext`, so a conversation that is over ends the fix by rejecting. Only having nothing
 * to plug in leads back to the question.
 */
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { checkSoundComesIn, explainBlockedMicrophone } from './checkSound';
import { chooseNewInput, newInputsSince, setInput, stopForAutoPilot } from './chooseSoundInput';
import type { FixContext, GuidedFix } from './guidedFix';
import { checkPermission, listInputs } from './soundActions';

type SoundPath = 'usb' | 'phone' | 'computer' | 'not-sure';

function askSoundPath({ ask, say }: FixContext, isExplained: boolean): Promise<SoundPath> {
  if (!isExplained) {
    say(
      'AutoPilot needs to hear the service. A cable from the sound board is best, and your phone is quickest.',
    );
  }
  return ask<SoundPath>('How does the sound reach this computer?', [
    { id: 'usb', label: 'A USB cable or adapter' },
    { id: 'phone', label: 'My phone' },
    { id: 'computer', label: "This computer's mic" },
    { id: 'not-sure', label: 'Not sure' },
  ]);
}

async function setUpPhoneMic({ ask, say }: FixContext): Promise<'fixed' | 'not-fixed'> {
  // Read anew before each round, so pressing "It's on" proves nothing by itself: the loop ends
  // once the store names the phone as the source. If it does so already, no question is put at
  // all.
  const isHeard = () => useAutopilotControlStore.getState().inputSource === 'mobile-mic';

  for (let isFirst = true; !isHeard(); isFirst = false) {
    if (!isFirst) say("I don't hear your phone yet. Check that it is signed in to the same church.");
    const answer = await ask(
      'Open the Orvane app on your phone, and turn on its microphone there.',
      isFirst
        ? [
            { id: 'on', label: "It's on" },
            { id: 'no-app', label: "I don't have the app" },
          ]
        : [
            { id: 'on', label: 'Check again' },
            { id: 'no-app', label: 'Stop for now' },
          ],
    );
    if (answer === 'no-app') return 'not-fixed';
  }
  say('Good. AutoPilot hears your phone.');
  return 'fixed';
}

async function setUpComputerMic(context: FixContext): Promise<'fixed' | 'not-fixed'> {
  await setInput(context, null);
  context.say("This computer's own microphone works best near a speaker. It may miss words in a large room.");
  return checkSoundComesIn(
    context,
    "Nothing is coming in yet. Check that this computer's microphone isn't muted, and speak close to it.",
  );
}

/** The permission is asked for as soon as the inputs are listed, so the operator hears of it first. */
async function listInputsWithWarning(context: FixContext, mayBeAsked: boolean) {
  const { act, say } = context;
  if (!mayBeAsked) return act(listInputs);

  say(
    'Your computer may ask to let Orvane use the microphone. Please allow it, so I can see your sound inputs.',
  );
  const inputs = await act(listInputs);
  // Listing is what makes the computer ask, so the permission is read again afterwards: the
  // operator may have refused just now. A list made while blocked is then replaced by a fresh one,
  // or by null if the block stays, which ends the fix.
  if ((await act(checkPermission)) !== 'denied') return inputs;
  return (await explainBlockedMicrophone(context)) ? act(listInputs) : null;
}

async function setUpSoundBoard(
  context: FixContext,
  mayBeAsked: boolean,
): Promise<'chosen' | 'not-fixed' | 'none-to-plug'> {
  const { act, ask, say } = context;
  // This list has to be taken before the operator plugs anything in, since a new input is found by
  // comparing with it.
  const before = await listInputsWithWarning(context, mayBeAsked);
  if (!before) return 'not-fixed';

  const plugged = await ask(
    "Plug it into this computer. If it's an adapter, connect the sound board to the adapter's input. Make sure the sound board is switched on.",
    [
      { id: 'plugged-in', label: "It's plugged in" },
      { id: 'none', label: "I don't have one" },
    ],
  );
  if (plugged === 'none') return 'none-to-plug';

  // Each try lists the inputs again but compares with the same `before`, so a device that appears
  // late still counts as new on the second try.
  const choose = async () => chooseNewInput(context, newInputsSince(before, await act(listInputs)));
  let choice = await choose();
  if (choice === 'none') {
    const answer = await ask(
      'Nothing new showed up. Check the cable, and that the sound board is switched on. Then try again.',
      [
        { id: 'retry', label: 'Try again' },
        { id: 'stop', label: 'Stop for now' },
      ],
    );
    if (answer === 'stop') return 'not-fixed';
    choice = await choose();
    if (choice === 'none') say("Still nothing new showed up. We'll stop here for now.");
  }
  return choice === 'chosen' ? 'chosen' : 'not-fixed';
}

export const SET_UP_SOUND: GuidedFix = {
  id: 'set-up-sound',
  title: 'Set up my sound',
  helpArticle: { slug: 'fix-autopilot-not-hearing', title: "Fix AutoPilot when it isn't hearing" },

  async run(context) {
    const { act, say, step } = context;
    step('Check');
    // `chooseInput` refuses and `listen` measures nothing while AutoPilot listens, so this comes
    // before any question.
    if (useAutopilotControlStore.getState().isListening) stopForAutoPilot(context);
    const permission = await act(checkPermission);
    if (permission === 'denied' && !(await explainBlockedMicrophone(context))) return 'not-fixed';

    step('Choose');
    for (let isExplained = false; ; isExplained = true) {
      const path = await askSoundPath(context, isExplained);
      if (path === 'phone') return setUpPhoneMic(context);
      if (path === 'computer') return setUpComputerMic(context);

      // Both 'usb' and 'not-sure' come here. The warning is given for 'prompt', which is also the
      // answer when the permission could not be read.
      const result = await setUpSoundBoard(context, permission === 'prompt');
      if (result === 'not-fixed') return 'not-fixed';
      if (result === 'chosen') {
        return checkSoundComesIn(
          context,
          'Nothing is coming in yet. The sound board needs to be sending sound to this computer.',
        );
      }
      // `isExplained` also marks the second round. Someone without a cable is pointed to the phone
      // once; choosing the cable again and still having none ends the fix instead of looping.
      if (isExplained) {
        say('No problem. Come back once you have a cable or an adapter, or try the phone.');
        return 'not-fixed';
      }
      say("That's fine. The phone is the quickest way to try today.");
    }
  },
};
