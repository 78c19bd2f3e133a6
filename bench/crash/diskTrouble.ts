/*
 * Puts the program's data folder on a small disk, lets that disk fail in one way at a time, and
 * checks that the operator is told and that nothing saved is lost. For each entry of `TROUBLES`,
 * `goThrough` makes a fresh app, ledger and disk, works while the disk is still sound, and then
 * hands over. The trouble has to stop the program and restore the disk before it returns, because
 * the check of the files and the last launch follow at once.
 */
import { App } from '../../e2e/harness/App';
import { waitFor } from '../../e2e/harness/waitFor';
import { skipSampleService } from '../../e2e/support/liveService';
import { reportFaults } from '../harness/reportFaults';
import { findDamage, readStored } from './inspect';
import { Ledger } from './Ledger';
import { SmallDisk } from './SmallDisk';
import { SERVICE_WORK } from './serviceWork';
import { WORK } from './work';

const TURNS = 3;

interface Scene {
  app: App;
  disk: SmallDisk;
  /** Some of every kind of work, whether the program takes it or not. */
  work(): Promise<void>;
}

/** Each begins with the program running, and ends with it stopped and the disk sound again. */
const TROUBLES: Record<string, (scene: Scene) => Promise<string>> = {
  async 'the disk fills up during work'({ app, disk, work }) {
    disk.fill();
    await work();
    const told = await noticeShown(app, 'disk is full');

    // The program also has to quit without room, since the ballast goes only afterwards.
    await app.quit();
    disk.free();
    return told;
  },

  async 'a start on a full disk'({ app, disk, work }) {
    await app.quit();
    disk.fill();
    await app.launch();
    await work();
    const told = await noticeShown(app, 'disk is full');

    await app.quit();
    disk.free();
    return told;
  },

  async 'a start on a read-only data folder'({ app, disk, work }) {
    await app.kill();
    // A remount is refused while a file is open for writing, so it is tried again until the killed
    // program has let go of its files.
    await waitFor('the disk to be released', () => disk.remount('ro'));
    await app.launch({ env: { TMPDIR: app.home.path } });
    await work();
    const told = await noticeShown(app, "isn't allowed to write");

    await app.quit();
    disk.remount('rw');
    return told;
  },
};

/**
 * Waits for an alert that names the cause, but returns the text of all alerts on one line. If none
 * comes within a minute it rejects, and `goThrough` lists that as a fault.
 */
async function noticeShown({ page }: App, cause: string): Promise<string> {
  const alerts = page.getByRole('alert');
  await alerts.filter({ hasText: cause }).waitFor({ timeout: 60_000 });
  return (await alerts.allInnerTexts()).join(' / ').replace(/\s+/g, ' ');
}

async function goThrough(name: string, trouble: (scene: Scene) => Promise<string>): Promise<void> {
  const app = new App();
  const ledger = new Ledger();

  // Mounted before the first launch, so that the program creates its files on this disk and not
  // beneath it.
  const disk = SmallDisk.mount(app.dataFolder);
  if (!disk) {
    console.log(`  NOT RUN  ${name}: a small disk could not be mounted, which takes root on Linux`);
    return app.dispose();
  }

  async function work() {
    const works = [...WORK, ...SERVICE_WORK];
    // The works of a turn run side by side, seven at a time and 21 in all. Refusals are expected
    // on a failing disk and dropped here; the ledger is settled at the end.
    for (let turn = 0; turn < TURNS; turn++) await Promise.allSettled(works.map((one) => one(app, ledger)));
  }

  const faults: string[] = [];
  let told = '';
  try {
    skipSampleService(app);
    await app.launch();
    ledger.begin(await readStored(app));
    await work();

    told = await trouble({ app, disk, work });
    // Comes before the launch, because the program does its own recovery when it starts and would
    // change what the trouble left behind.
    faults.push(...findDamage(app));
    await app.launch();
    faults.push(...ledger.settle(await readStored(app)));
  } catch (error) {
    faults.push(String(error));
  } finally {
    await app.kill();
    disk.unmount();
    await app.dispose();
  }

  // Other logged problems are to be expected from a failing disk, so only errors that nobody
  // caught count.
  reportFaults(name, [
    ...faults,
    ...app.problems.unexpected().filter((line) => /Uncaught|Unhandled/.test(line)),
  ]);
  if (told) console.log(`          The operator reads: ${told}`);
}

export async function diskTrouble(): Promise<void> {
  for (const [name, trouble] of Object.entries(TROUBLES)) await goThrough(name, trouble);
}
