import { type FixContext, FixStopped } from './guidedFix';
import { chooseInput, openSoundSettings, type SoundInput } from './soundActions';

const MAX_OPTIONS = 4;
const MAX_NAME_LENGTH = 25;

/** Ends the fix: what AutoPilot hears is not changed under it. */
export function stopForAutoPilot({ say }: FixContext): never {
  say(
    "AutoPilot is running right now, and changing the sound setup would interrupt it. Ask me again once you've stopped it.",
  );
  throw new FixStopped();
}

/** Has AutoPilot use this input, or with null the system's default. */
export async function setInput(context: FixContext, deviceId: string | null): Promise<void> {
  if (!(await context.act(chooseInput, deviceId))) stopForAutoPilot(context);
}

/** Without what the system adds in parentheses, and short enough for a button. */
function shortName(name: string): string {
  const short = name.replace(/\s*\([^()]*\)\s*$/, '').trim() || name.trim();
  return short.length > MAX_NAME_LENGTH ? `${short.slice(0, MAX_NAME_LENGTH - 1).trimEnd()}…` : short;
}

/** What was plugged in since. When nothing was, it may have been there before, so that the operator picks from all. */
export function newInputsSince(
  before: readonly SoundInput[],
  now: readonly SoundInput[],
): readonly SoundInput[] {
  const added = now.filter(({ deviceId }) => !before.some((input) => input.deviceId === deviceId));
  return added.length > 0 || now.length < 2 ? added : now;
}

export async function chooseNewInput(
  context: FixContext,
  inputs: readonly SoundInput[],
): Promise<'none' | 'chosen' | 'declined'> {
  const { act, ask, say } = context;
  const [first] = inputs;
  if (!first) return 'none';
  if (inputs.length === 1) {
    say(`I found ${first.name}. I'll use it.`);
    await setInput(context, first.deviceId);
    return 'chosen';
  }

  const options = inputs.map(({ deviceId, name }) => ({ id: deviceId, label: shortName(name) }));
  const labels = new Set(options.map(({ label }) => label));
  if (options.length > MAX_OPTIONS || labels.has('') || labels.size < options.length) {
    say(
      "There are too many to list here, so I'm opening the sound settings. Choose the one for your sound board there.",
    );
    await act(openSoundSettings);
    const answer = await ask('Tell me once you have chosen it.', [
      { id: 'done', label: 'I chose it' },
      { id: 'help', label: 'I need help' },
    ]);
    return answer === 'done' ? 'chosen' : 'declined';
  }

  await setInput(context, await ask('Which one is it?', options));
  return 'chosen';
}
