/*
 * Connects the splash window's bar, status line and skip button to the app's messages. Start-up
 * progress moves the bar until the first update message, and from then on only the update does.
 */
import { ProgressBar } from './ProgressBar';

const bar = document.querySelector<HTMLElement>('#bar');
const status = document.querySelector('#status');
const skip = document.querySelector<HTMLButtonElement>('#skip');

const progress = new ProgressBar((percent) => bar?.style.setProperty('width', `${percent}%`));
let isUpdating = false;

window.appAPI.onSplashProgress(({ percent, message }) => {
  // Start-up and download progress mixed together would make the bar jump backwards.
  if (isUpdating) return;

  progress.reach(percent);
  status?.replaceChildren(message || 'Loading…');
});

window.appAPI.onSplashUpdate(({ percent, message }) => {
  // Jumps on the first update message alone, as the flag is set just after; later ones ease.
  progress.follow(percent, { jump: !isUpdating });
  isUpdating = true;

  status?.replaceChildren(message || 'Updating…');
  skip?.removeAttribute('hidden');
});

skip?.addEventListener('click', () => {
  skip.disabled = true;
  status?.replaceChildren('Opening now. The update installs when you quit.');
  window.appAPI.skipUpdateAtLaunch();
});
