/*
 * Leads the operator from a missing, blank or mixed-up screen to slides in the right place. It
 * looks for screens besides the computer's own, offers to turn that one off, then restarts the
 * outputs or matches each screen to a role by the number it shows. The screen actions do the work,
 * and the operator's last answer, not a measurement, decides whether it is fixed. Giving up at the
 * first look throws, while other dead ends come back as "not-fixed".
 */
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { countOf } from '@shared/utils/countOf';
import { roleLabel } from '@/stores/screens/screenRoles';
import { type FixContext, FixStopped, type GuidedFix } from './guidedFix';
import {
  flashNumbers,
  rescan,
  restartOutputs,
  roleOn,
  type ScreenEntry,
  setRole,
  stopUsing,
} from './screenActions';

const MAX_RESHOWS = 2;

/**
 * The computer's own screen never counts as a projector, so it is left out both of the search and
 * of the matching.
 */
const externalOf = (screens: readonly ScreenEntry[]) => screens.filter(({ isOwn }) => !isOwn);

/** Until there is a projector or the operator gives up. Answers null when a second look finds none either. */
async function findScreens({ act, ask, say }: FixContext): Promise<ScreenEntry[] | null> {
  const screens = await act(rescan);
  if (externalOf(screens).length > 0) return screens;

  say(
    "I can't find a projector or TV connected to this computer. Check that it is switched on and the cable is pushed in at both ends.",
  );
  const answer = await ask('What would you like to do?', [
    { id: 'again', label: 'Look again' },
    { id: 'stop', label: 'Stop for now' },
  ]);
  if (answer === 'stop') throw new FixStopped();

  // There is just one more look. After it the answer is null, which run turns into "not-fixed".
  const found = await act(rescan);
  if (externalOf(found).length > 0) return found;
  say("I still can't find one. It is usually the cable, the adapter, or the projector's input setting.");
  return null;
}

async function isAllGood({ ask, say }: FixContext): Promise<boolean> {
  const answer = await ask('Are the slides showing on the right screens now?', [
    { id: 'yes', label: 'Yes, all good' },
    { id: 'no', label: 'No, still wrong' },
  ]);
  if (answer === 'yes') say('Good. Your screens are sorted out.');
  return answer === 'yes';
}

async function offerOwnScreenOff({ act, ask, say }: FixContext, screens: ScreenEntry[]): Promise<void> {
  // Only an own screen that has a role is worth asking about. Without one, no slides are meant for
  // it and the question is left out.
  const own = screens.find(({ isOwn, role }) => isOwn && role);
  if (!own) return;

  const answer = await ask("Should slides show on this computer's own screen?", [
    { id: 'off', label: 'No, turn that off' },
    { id: 'keep', label: 'Yes, keep it' },
  ]);
  if (answer === 'keep') return;
  await act(stopUsing, own.displayId);
  say("Slides will no longer show on this computer's own screen.");
}

/** Answers whether that was all it took. */
async function restart(context: FixContext): Promise<boolean> {
  const { act, say, step } = context;
  step('Restart');
  say("I'll restart your screens now. They go blank for a moment.");
  const count = await act(restartOutputs);
  // Nothing was switched on, so a restart cannot have helped. Answering false without asking sends
  // run on to matching the screens, where a role can be given.
  if (count === 0) {
    say('No screens were switched on, so there was nothing to restart.');
    return false;
  }
  say(`I restarted ${countOf(count, 'screen')}.`);
  return isAllGood(context);
}

/**
 * What the operator can say about one screen: a role for it, or one of three answers that give it
 * none. "something-else" is missing because it only leads to the second question and never leaves
 * askForJob.
 */
type Job = OutputRole | 'skip' | 'cannot-see' | 'reshow';

/**
 * Asks in two steps: first the roles that can still be given, then, behind "Something else", the
 * answers without a role. With canReshow false the last option is left out, so "reshow" can no
 * longer be chosen.
 */
async function askForJob(
  { ask }: FixContext,
  { number }: ScreenEntry,
  roles: OutputRole[],
  canReshow: boolean,
): Promise<Job> {
  const answer = await ask(`What is the screen showing number ${number}?`, [
    ...roles.map((role) => ({ id: role, label: roleLabel(role) })),
    { id: 'something-else' as const, label: 'Something else' },
  ]);
  if (answer !== 'something-else') return answer;

  return ask<Job>(`What about the screen showing number ${number}?`, [
    { id: 'skip', label: "Don't use this screen" },
    { id: 'cannot-see', label: "I can't see a number" },
    ...(canReshow ? [{ id: 'reshow' as const, label: 'Show numbers again' }] : []),
  ]);
}

/** Sorts one screen out, and takes the role that it gets off the list. Answers whether it stays unsorted. */
async function sortScreen(
  context: FixContext,
  screen: ScreenEntry,
  freeRoles: Set<OutputRole>,
): Promise<boolean> {
  const { act, say } = context;
  const { displayId, number } = screen;

  // Of two projectors that show the same, the second has its job already.
  const roles = OUTPUT_ROLES.filter((role) => freeRoles.has(role) || role === roleOn(displayId));

  let job = await askForJob(context, screen, roles, true);
  // The first question and the one after the first reshow still offer another. After the second, 2
  // < 2 is false, the option is gone, and the loop has to end. The numbers are thus flashed at
  // most twice more for each screen.
  for (let reshows = 1; job === 'reshow'; reshows += 1) {
    say('Showing the numbers again.');
    await act(flashNumbers);
    job = await askForJob(context, screen, roles, reshows < MAX_RESHOWS);
  }

  // A screen that is not to be used counts as sorted, so it does not show up among those still to
  // set up.
  if (job === 'skip') {
    await act(stopUsing, displayId);
    say(`I won't use the screen showing number ${number}.`);
    return false;
  }
  // Leaves the screen's role as it is, and reports it as unsorted, because no number on it means
  // that nobody can tell which screen it is.
  if (job === 'cannot-see') {
    say(
      'This computer sees that screen, but nothing is showing on it. The projector or TV is usually set to a different input. Check its remote for "Input" or "Source".',
    );
    return true;
  }

  const result = await act(setRole, displayId, job);
  if (!result.ok) {
    say(`The screen showing number ${number} is no longer connected.`);
    return false;
  }
  // Only after the role was really set. If the screen was gone, the role stays free for the next
  // one.
  freeRoles.delete(job);
  say(`Screen ${number} is now your ${roleLabel(job).toLowerCase()}.`);
  // The role came from another screen. If screen 3 was the audience screen and screen 2 takes that
  // over, the operator hears that 3 is now not in use. The inner number is that other screen's and
  // hides the outer one.
  if (result.previous) {
    const { number, role } = result.previous;
    const newJob = role ? `your ${roleLabel(role).toLowerCase()}` : 'not in use';
    say(`Screen ${number} had that job before, so it is now ${newJob}.`);
  }
  return false;
}

async function matchScreens(context: FixContext): Promise<boolean> {
  const { act, say, step } = context;
  step('Match screens');
  // Looks again, since a cable may have come loose during the questions before. The numbers asked
  // about below come from this list.
  const screens = externalOf(await act(rescan));
  if (screens.length === 0) {
    say("I can't find a projector or TV any more.");
    return false;
  }

  say('Now I will show a number on every screen. It appears in each corner for about 5 seconds.');
  await act(flashNumbers);
  // Shared by all the rounds below: sortScreen takes out each role it gives, so that later screens
  // are offered what is left.
  const freeRoles = new Set(OUTPUT_ROLES);
  let unsorted = 0;
  // One after another, because the roles offered for a screen depend on the answers for those
  // before it.
  for (const screen of screens) if (await sortScreen(context, screen, freeRoles)) unsorted += 1;

  step('Check');
  // Only a remark. The operator may still answer that all is good, and then the fix counts as
  // done.
  if (unsorted > 0) say(`${countOf(unsorted, 'screen')} still not set up.`);
  return isAllGood(context);
}

export const FIX_SCREENS: GuidedFix = {
  id: 'fix-screens',
  title: 'Fix my screens',
  helpArticle: { slug: 'set-up-your-screens', title: 'Set up your screens' },

  async run(context) {
    const { ask, say, step } = context;
    step('Look');
    const screens = await findScreens(context);
    if (!screens) return 'not-fixed';
    say(`I found ${countOf(externalOf(screens).length, 'screen')} besides this computer's own.`);
    await offerOwnScreenOff(context, screens);

    const problem = await ask('What is going wrong?', [
      { id: 'blank', label: 'A screen is blank' },
      { id: 'wrong', label: 'Slides on wrong screen' },
      { id: 'unsure', label: 'Not sure' },
    ]);
    // For "wrong" the restart is skipped, as it would not move slides to another screen. For
    // "blank" and "unsure" the restart comes first, and the matching follows only if that was not
    // enough.
    const isFixed = (problem !== 'wrong' && (await restart(context))) || (await matchScreens(context));
    return isFixed ? 'fixed' : 'not-fixed';
  },
};
