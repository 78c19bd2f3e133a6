import { Emitter } from '@shell/common/Emitter';
import type { PowerEvents } from '@shell/system';
import { beforeEach, expect, it, vi } from 'vitest';
import { onSystemWake } from '../../utils/onSystemWake';
import { registerWakeResync } from './wakeResync';

beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

it('syncs once for each wake, after the token was asked for, even in vain', async () => {
  const power = new Emitter<PowerEvents>();
  const refresh = Promise.withResolvers<void>();
  const syncNowAll = vi.fn();
  const onMidiWake = vi.fn();
  registerWakeResync(power, syncNowAll, () => refresh.promise);
  onSystemWake(power, onMidiWake);

  power.emit('resume');
  await vi.advanceTimersByTimeAsync(2000);
  power.emit('unlock-screen');
  expect(syncNowAll).not.toHaveBeenCalled();
  refresh.reject(new Error('offline'));
  await vi.advanceTimersByTimeAsync(0);
  expect(syncNowAll).toHaveBeenCalledOnce();

  await vi.advanceTimersByTimeAsync(5000);
  power.emit('unlock-screen');
  await vi.advanceTimersByTimeAsync(0);
  expect(syncNowAll).toHaveBeenCalledTimes(2);
  expect(onMidiWake).toHaveBeenCalledOnce();
});
