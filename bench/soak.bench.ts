import { App } from '../e2e/harness/App';
import { LAPTOP, PROJECTOR, STAGE_MONITOR } from '../e2e/harness/displays';
import { openOutputs, STREAM_FEED } from '../e2e/support/live';
import { median, report } from './harness/measure';
import { reportProgress } from './harness/progress';
import { reportFaults } from './harness/reportFaults';
import { stampKeyPresses, timePress } from './live/timePress';
import { weighAnnouncements } from './soak/announcements';
import { measureHoldings, measureResidentPage } from './soak/holdings';
import { saveDesigns, setMixedService } from './soak/mixedService';

const CHANGES = Number(process.env.SOAK_CHANGES ?? 3000);
const WARM_UP_CHANGES = CHANGES / 10;
const LOOP_MINUTES = Number(process.env.SOAK_LOOP_MINUTES ?? 4);
const COMPARED_CHANGES = Math.ceil(CHANGES / 6);

// The audience screen is a projector's size. The others hold what larger ones hold, and are drawn faster.
const SMALL = { width: 480, height: 270 };
const displayOf = {
  MAIN: PROJECTOR,
  STREAM: { ...STREAM_FEED, ...SMALL },
  CONFIDENCE: { ...STAGE_MONITOR, ...SMALL },
};

/** A booth computer is often a laptop with 8 GB that also runs the livestream. */
const MAX_PAGE_MIB = 400;

const app = new App([{ ...LAPTOP, width: 1280, height: 720 }, ...Object.values(displayOf)]);

/** Goes through the service in whole rounds, so that it always comes to rest on the same slide. */
async function present(slideCount: number, changes: number): Promise<number[]> {
  const outputs = await Promise.all(Object.values(displayOf).map((display) => app.output(display)));
  const latencies: number[] = [];

  while (latencies.length < changes) {
    for (let slide = 0; slide < slideCount; slide++) {
      const { latency } = await timePress(app.page, outputs, slide === 0 ? 'Home' : 'ArrowRight');
      latencies.push(latency);
      if (changes === CHANGES) reportProgress(latencies.length, changes, 'changes');
    }
  }
  return latencies;
}

try {
  await app.launch();
  await saveDesigns(app);
  await openOutputs(app, ['MAIN', 'STREAM', 'CONFIDENCE'], { displayOf });
  const slideCount = await setMixedService(app);
  await stampKeyPresses(app.page);

  await present(slideCount, WARM_UP_CHANGES);
  const residentBefore = await measureResidentPage(app);
  // Each attachment leaves the test's own scripts in the heap, so both counts are made under this one.
  await present(slideCount, slideCount);
  const before = [...(await measureHoldings(app)), residentBefore];
  const latencies = await present(slideCount, CHANGES);
  const holdingsAfter = await measureHoldings(app);
  const residentAfter = await measureResidentPage(app);
  const after = [...holdingsAfter, residentAfter];

  report('slide changes on three outputs', latencies.length, 'changes');
  for (const [index, { what, amount, unit }] of before.entries()) {
    const growth = (after[index]?.amount ?? Number.NaN) - amount;
    report(`${what} after warm-up`, amount, unit);
    report(`${what}, growth`, growth === 0 ? 0 : (growth / amount) * 100, '%', { atMost: 10 });
  }

  report(`${residentAfter.what} at the end`, residentAfter.amount, residentAfter.unit, {
    atMost: MAX_PAGE_MIB,
  });

  const first = median(latencies.slice(0, COMPARED_CHANGES));
  const last = median(latencies.slice(-COMPARED_CHANGES));
  report(`the first ${COMPARED_CHANGES} changes, median`, first, 'ms');
  // A tenth is left for the difference between any two runs of the same work.
  report(`the last ${COMPARED_CHANGES} against the first`, last / first, 'times', { atMost: 1.1 });

  const [loopBefore, loopAfter] = await weighAnnouncements(app, LOOP_MINUTES);
  report('with looping announcements, the page after a minute', loopBefore, 'MiB');
  report(`${LOOP_MINUTES} minutes later, growth`, (loopAfter / loopBefore - 1) * 100, '%', { atMost: 10 });

  reportFaults('uncaught errors', app.problems.unexpected());
} finally {
  await app.dispose();
}
