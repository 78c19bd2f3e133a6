import { createControlLinkCommandQueue } from './commandQueue';
import { followControlLinkStatus } from './followStatus';
import { startControlLinkStatePublisher } from './statePublisher';

/**
 * The page's half of the control link. The main process forgets the state whenever the link turns off,
 * so every spell of listening gets a publisher of its own, which begins with a whole snapshot.
 */
export function serveControlLink(): () => void {
  const { controlLink } = window.appAPI;
  let publisher: ReturnType<typeof startControlLinkStatePublisher> | undefined;

  function stopPublishing(): void {
    publisher?.stop();
    publisher = undefined;
  }

  const queue = createControlLinkCommandQueue(controlLink.sendResult, () => publisher?.refresh());
  const stopTakingCommands = controlLink.onCommand(queue.handle);
  const stopFollowing = followControlLinkStatus(({ listening }) => {
    if (listening.state === 'listening') publisher ??= startControlLinkStatePublisher(controlLink.sendState);
    else stopPublishing();
  });

  return () => {
    stopFollowing();
    stopTakingCommands();
    queue.stop();
    stopPublishing();
  };
}
