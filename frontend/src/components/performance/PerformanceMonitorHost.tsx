/*
 * Shows the metrics panel in a modal that opens and closes on the window's
 * `performance-monitor-toggle` event. Resetting goes straight to the store, and the panel reads
 * its figures from there.
 */
import { useEffect, useState } from 'react';
import { Button, Modal } from '@/components/ui';
import { usePerformanceStore } from '@/stores/performance/performanceStore';
import { PerformanceMonitorPanel } from './PerformanceMonitorPanel';

/** The development build's performance monitor, opened with Control (or Command), Shift, Alt and P. */
export function PerformanceMonitorHost() {
  const [open, setOpen] = useState(false);
  const reset = usePerformanceStore((state) => state.reset);

  useEffect(() => {
    // Works from the previous value, so the listener is added once and never acts on a stale
    // `open`.
    const toggle = () => setOpen((wasOpen) => !wasOpen);

    window.addEventListener('performance-monitor-toggle', toggle);
    return () => window.removeEventListener('performance-monitor-toggle', toggle);
  }, []);

  return (
    <Modal
      open={open}
      onClose={() => setOpen(false)}
      title="Performance Monitor"
      description="(Dev Mode)"
      actions={
        <Button variant="secondary" onClick={reset}>
          Reset Metrics
        </Button>
      }
    >
      <PerformanceMonitorPanel />
    </Modal>
  );
}
