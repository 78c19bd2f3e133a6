import { useEffect, useState } from 'react';
import { Button, Modal } from '@/components/ui';
import { usePerformanceStore } from '@/stores/performance/performanceStore';
import { PerformanceMonitorPanel } from './PerformanceMonitorPanel';

/** The development build's performance monitor, opened with Control (or Command), Shift and P. */
export function PerformanceMonitorHost() {
  const [open, setOpen] = useState(false);
  const reset = usePerformanceStore((state) => state.reset);

  useEffect(() => {
    function onKeyDown(event: KeyboardEvent) {
      if (!(event.ctrlKey || event.metaKey) || !event.shiftKey || event.code !== 'KeyP') return;
      event.preventDefault();
      setOpen((wasOpen) => !wasOpen);
    }

    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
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
