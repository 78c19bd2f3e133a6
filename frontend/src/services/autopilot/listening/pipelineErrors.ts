/** Detection is paused once every attempt to reach the relay again has failed. */
const UNREACHABLE = /connection (timeout|closed)|enotfound|econnrefused|network|detection paused/i;

export function describePipelineError(message: string): { title: string; description: string } {
  if (/unified pipeline not configured/i.test(message)) {
    return {
      title: 'AutoPilot is still starting up',
      description: 'Give it a moment and click the mic again.',
    };
  }
  if (UNREACHABLE.test(message)) {
    return {
      title: "AutoPilot can't reach the server",
      description: 'Check your internet connection and try again.',
    };
  }
  return {
    title: 'AutoPilot error',
    description: 'Live verses are having trouble. Try turning the mic off and on.',
  };
}
