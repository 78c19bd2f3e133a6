import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { OptionsChange } from '@/utils/sundayPosts/records/postOptions';
import { reportOptionsFailure } from './reportOptionsFailure';
import { saveSundayPostsOptions } from './savePostsSettings';

let queue = Promise.resolve();

const waiting = () => useSundayPostsStore.getState().optionChanges;
const setWaiting = (optionChanges: readonly OptionsChange[]) =>
  useSundayPostsStore.setState({ optionChanges });

/**
 * Shows a change of the church's options at once, and saves it in its turn. When one cannot be saved, those that wait
 * behind it are dropped too, as all are when the church changes.
 */
export function changeSundayPostsOptions(change: OptionsChange): void {
  setWaiting([...waiting(), change]);
  queue = queue.then(() => saveNext(change));
}

async function saveNext(change: OptionsChange): Promise<void> {
  if (!waiting().includes(change)) return;

  try {
    await saveSundayPostsOptions(change);
    setWaiting(waiting().filter((other) => other !== change));
  } catch (error) {
    if (waiting().includes(change)) setWaiting([]);
    reportOptionsFailure(error);
  }
}
