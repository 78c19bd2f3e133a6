/*
 * Renders the performance store's figures: totals on top, then memory, IPC channels and frame
 * delivery. The panel runs two timers while it is mounted, one asking the store for a memory
 * sample and one moving the clock behind the uptime. Everything else is derived afresh at each
 * render.
 */
import { useEffect, useState } from 'react';
import { Badge, ProgressBar, SettingsRow, SettingsSection, Surface } from '@/components/ui';
import { usePerformanceStore } from '@/stores/performance/performanceStore';

const MEMORY_SAMPLE_MS = 5000;
const BUSIEST_CHANNELS = 10;

/**
 * Counts a megabyte as 2^20 bytes, so 52,428,800 bytes reads "50 MB".
 */
const megabytes = (bytes: number) => `${Math.round(bytes / 2 ** 20)} MB`;
const duration = (ms: number) => `${ms.toFixed(1)} ms`;
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

function formatUptime(ms: number): string {
  // The clock moves once a second, so a start time set since the last tick would give a negative
  // uptime; it shows as zero. For 3,725,000 ms the result is "1h 2m 5s".
  const seconds = Math.max(0, Math.floor(ms / 1000));
  return `${Math.floor(seconds / 3600)}h ${Math.floor(seconds / 60) % 60}m ${seconds % 60}s`;
}

function TroubleCount({ count, label }: { count: number; label: string }) {
  // A count of zero yields false, which React draws as nothing, so badges appear only where there
  // is trouble.
  return count > 0 && <Badge className="text-warning">{`${count} ${label}`}</Badge>;
}

export function PerformanceMonitorPanel() {
  const { ipcMetrics, frameMetrics, memoryHistory, startTime, sampleMemory } = usePerformanceStore();
  const [now, setNow] = useState(Date.now);

  useEffect(() => {
    // Sampled at once, because the interval's first call comes only after five seconds.
    sampleMemory();
    const timers = [setInterval(sampleMemory, MEMORY_SAMPLE_MS), setInterval(() => setNow(Date.now()), 1000)];
    return () => timers.forEach(clearInterval);
  }, [sampleMemory]);

  // `Object.entries` makes a new array, so sorting it in place leaves the store's data alone.
  const channels = Object.entries(ipcMetrics).sort(([, a], [, b]) => b.count - a.count);
  const outputs = Object.entries(frameMetrics).sort(([, a], [, b]) => b.framesReceived - a.framesReceived);
  // Undefined while the history is empty, which leaves the memory section out.
  const heap = memoryHistory.at(-1);

  // The IPC total covers all channels, although the list below stops at the ten busiest.
  const tiles = {
    Uptime: formatUptime(now - startTime),
    'IPC Calls': sum(channels.map(([, calls]) => calls.count)),
    Frames: sum(outputs.map(([, frames]) => frames.framesReceived)),
  };

  return (
    <div className="flex flex-col gap-5 tabular-nums">
      <div className="grid grid-cols-3 gap-2">
        {Object.entries(tiles).map(([label, value]) => (
          <Surface key={label} elevation={2} padding={3}>
            <p className="eyebrow">{label}</p>
            <p className="text-h3 font-semibold">{value}</p>
          </Surface>
        ))}
      </div>

      {heap && (
        <SettingsSection title="Memory Usage">
          <SettingsRow
            label={`Used: ${megabytes(heap.usedJSHeapSize)} · Total: ${megabytes(heap.totalJSHeapSize)} · Limit: ${megabytes(heap.jsHeapSizeLimit)}`}
          >
            <ProgressBar label="Memory used" value={heap.usedJSHeapSize / heap.jsHeapSizeLimit} />
          </SettingsRow>
        </SettingsSection>
      )}

      <SettingsSection title="IPC Channels">
        {channels.length === 0 && <SettingsRow label="No IPC calls recorded yet" />}
        {channels.slice(0, BUSIEST_CHANNELS).map(([channel, { count, totalDuration, errorCount }]) => (
          <SettingsRow
            key={channel}
            label={channel}
            description={`${count} calls · avg ${duration(totalDuration / count)}`}
            control={<TroubleCount count={errorCount} label="errors" />}
          />
        ))}
      </SettingsSection>

      <SettingsSection title="Frame Delivery">
        {outputs.length === 0 && <SettingsRow label="No frames recorded yet" />}
        {outputs.map(([output, frames]) => (
          <SettingsRow
            key={output}
            label={output}
            description={`${frames.framesReceived} received · ${duration(frames.averageLatency)} avg latency`}
            control={
              <>
                <TroubleCount count={frames.framesDropped} label="dropped" />
                <TroubleCount count={frames.outOfOrderFrames} label="OOO" />
              </>
            }
          />
        ))}
      </SettingsSection>
    </div>
  );
}
