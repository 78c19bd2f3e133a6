/*
 * Feeds stalls to the lag monitor under a fake clock and checks which two-second stretches end in
 * telemetry.
 */
import { afterEach, expect, test, vi } from 'vitest';
import * as telemetry from '@/utils/telemetry/emitTelemetry';
import { interactionActivity, recordLagSpike } from './lagMonitor';

afterEach(() => vi.useRealTimers());

test('small idle stalls pass; a stall during a drag is reported, and the next only after five minutes', () => {
  vi.useFakeTimers();
  const emit = vi.spyOn(telemetry, 'emitTelemetry');
  const stall = (thenWaitMs: number) => {
    recordLagSpike({ duration: 49 });
    recordLagSpike({ duration: 60, scripts: [{ invoker: 'onMove', duration: 55 }] });
    vi.advanceTimersByTime(thenWaitMs);
  };

  stall(2000);
  expect(emit).not.toHaveBeenCalled();

  interactionActivity.set('DRAG_MOVE');
  stall(2000);
  // This stretch is flushed two seconds in, too soon after the first report. The rest of the wait
  // lets the five minutes run out for the next one.
  stall(300_000);
  expect(emit.mock.calls).toMatchObject([
    [{ props: { spikes: 1, during: 'DRAG_MOVE', topScript: 'onMove' } }],
  ]);

  stall(2000);
  expect(emit).toHaveBeenCalledTimes(2);
});
