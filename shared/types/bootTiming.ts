/** How long one launch took, in whole milliseconds. An absent duration is unknown, never zero. */
export interface BootTimingRecord {
  revealedBy: 'ready' | 'timeout';
  version: string;
  cpuCount: number;
  ramGb: number;
  freshOsBoot: boolean;
  preScriptMs?: number;
  totalMs?: number;
  scriptToReadyMs?: number;
  appLoadMs?: number;
  updaterMs?: number;
  protocolsMs?: number;
  databasesMs?: number;
  ipcMs?: number;
  windowStartMs?: number;
  splashVisibleAtMs?: number;
  windowLoadedAtMs?: number;
  rendererReadyAtMs?: number;
  revealedAtMs?: number;
}
