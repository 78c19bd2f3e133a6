import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

const logger = createRendererLogger('AppInitialization');

/** The main process answers once the window has been revealed, and only to the first page of a launch. */
export async function reportBootTiming(): Promise<void> {
  const record = await window.appAPI.system.getBootTiming();
  if (!record) return;

  logger.live('Boot timing', record);
  emitTelemetry({ kind: 'app.boot_timing', v: 1, props: record });
}
