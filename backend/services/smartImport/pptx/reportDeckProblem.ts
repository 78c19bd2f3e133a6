/** To the standard error stream and never the log, since these lines name the operator's files. */
export function reportDeckProblem(what: string, error: unknown): void {
  process.stderr.write(`[SmartImport] ${what}: ${String(error)}\n`);
}
