/*
 * Maps each kind of relay frame to the page channel that carries it, and keeps no state. The sink
 * is a base to be spread into fuller ones: it has no handler for verses, transcripts, ears frames
 * or status, because those depend on which microphone is heard, so whoever builds on it must add
 * them.
 */
import { listeningChannels, songFollowerChannels } from '@shared/bridge/ai';
import type { FrameSink } from './relay/routeServerMessage';
import type { TellPages } from './tellPages';

/** What the pages hear of as the relay says it, whichever microphone it listens to. */
export function pushRelayFrames(tellPages: TellPages): FrameSink {
  const listening = listeningChannels;
  const follower = songFollowerChannels;

  return {
    slide_command: (frame) => tellPages(listening.onSlideCommand, frame),
    // Pages get the bare list here, not the frame around it.
    verse_list: ({ verses }) => tellPages(listening.onVerseList, verses),
    chaos_event: (frame) => tellPages(listening.onChaosEvent, frame),
    verse_confirm: (frame) => tellPages(listening.onVerseConfirm, frame),
    verse_confirm_resolved: (frame) => tellPages(listening.onVerseConfirmResolved, frame),
    book_pending: (frame) => tellPages(listening.onBookPending, frame),
    book_pending_resolved: (frame) => tellPages(listening.onBookPendingResolved, frame),
    confirm_alive: (frame) => tellPages(listening.onConfirmAlive, frame),
    session_shutoff: (frame) => tellPages(listening.onSessionShutoff, frame),
    // Follower frames go out on the song follower's own channels.
    follower_command: (frame) => tellPages(follower.onFollowerCommand, frame),
    follower_state: (frame) => tellPages(follower.onFollowerState, frame),
    follower_context_needed: (frame) => tellPages(follower.onFollowerContextNeeded, frame),
  };
}
