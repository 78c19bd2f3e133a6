import { reportLabelledError } from '@/utils/errorReporting';

/** Runs a church's posts for as long as the page lives. Without a cloud there are none, and their code stays unloaded. */
export function keepSundayPosts(): () => void {
  if (!window.appAPI.cloudSettings?.webApiUrl) return () => {};

  const stops: (() => void)[] = [];
  let isStopped = false;

  async function start(): Promise<void> {
    const [{ followSundayPosts }, { promptWeekApprovals }, { makePostsAfterServices }] = await Promise.all([
      import('./loading/followSundayPosts'),
      import('./weeks/approvalPrompt'),
      import('./job/makePostsAfterServices'),
    ]);
    if (!isStopped) stops.push(followSundayPosts(), promptWeekApprovals(), makePostsAfterServices());
  }

  start().catch((error) => reportLabelledError('keepSundayPosts', error));
  return () => {
    isStopped = true;
    for (const stop of stops) stop();
  };
}
