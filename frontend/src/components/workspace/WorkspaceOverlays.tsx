import { PerformanceMonitorHost } from '@/components/performance/PerformanceMonitorHost';

/** Dialogs and prompts that belong to no panel, and keep running when one fails. */
export function WorkspaceOverlays() {
  return <>{import.meta.env.DEV && <PerformanceMonitorHost />}</>;
}
