import type { TimelineV3 } from '@shared/timeline/timeline';

/** The one point at which a local save is handed to sync. Idle while no sync engine runs. */
export function notifyTimelineSaved(_timeline: TimelineV3): void {}
