/*
 * Binds the listening and song follower channels through a wrapper that notes what `on`
 * subscribes. That shared set lets a simulated detection reach the same listeners as a real
 * message, and lets one call end them all.
 */
import type { VerseGroupPayload, VersePayload } from '../autopilot/listening';
import { listeningChannels, songFollowerChannels } from './ai';
import { bindChannels, type Messaging } from './wiring/bindChannels';

type Listener = (payload: unknown) => void;

/**
 * Listening, as the page has it. From the console, a developer can play a detection to the page's own listeners, or
 * silence them all.
 */
export function createListeningApi(messaging: Messaging) {
  const subscriptions = new Set<{ channel: string; listener: Listener; end(): void }>();
  const tracked: Messaging = {
    invoke: (channel, ...args) => messaging.invoke(channel, ...args),
    send: (channel, ...args) => messaging.send(channel, ...args),
    on(channel, listener) {
      const stop = messaging.on(channel, listener);
      const subscription = { channel, listener, end };
      function end(): void {
        // `delete` answers true only the first time, so a second `end`, or one after
        // `removeAllListeners`, does not call `stop` again.
        if (subscriptions.delete(subscription)) stop();
      }
      subscriptions.add(subscription);
      return end;
    },
  };

  function simulate(channel: string, payload: unknown): void {
    // Walks a copy, because a listener may subscribe while it runs, and a loop over the live set
    // would visit that new entry too.
    for (const subscription of [...subscriptions])
      if (subscription.channel === channel) subscription.listener(payload);
  }

  return {
    ...bindChannels(tracked, { ...listeningChannels, ...songFollowerChannels }),
    simulateVerseDetection: (verse: VersePayload) => simulate(listeningChannels.onVerseDetected.name, verse),
    simulateVerseGroupDetection: (group: VerseGroupPayload) =>
      simulate(listeningChannels.onVerseGroupDetected.name, group),
    removeAllListeners(): void {
      for (const { end } of [...subscriptions]) end();
    },
  };
}
