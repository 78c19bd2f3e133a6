/** What the panel says of listening, in a word or two. */
export interface ListeningIndicator {
  state: 'off' | 'rest' | 'reconnecting' | 'checking' | 'found' | 'missed';
  label: string;
}

interface HeardPlace {
  id: string;
  reference: string;
}

export interface ListeningNews {
  isListening: boolean;
  isReconnecting: boolean;
  /** The song follower stands back for the operator. */
  isSongHeld: boolean;
  /** Whose microphone it is, for one that is not this computer's. */
  phoneName: string | null;
  /** The verse that was heard and is on the screens. */
  current: HeardPlace | null;
  /** The verse that waits for the operator's yes or no. */
  prompted: HeardPlace | null;
  /** A book that was named, without its verse so far. */
  pendingBook: string | null;
}

/** What is so for a while. */
export function settledIndicator(news: ListeningNews): ListeningIndicator {
  const { prompted, pendingBook, phoneName } = news;
  if (!news.isListening) return { state: 'off', label: '' };
  if (news.isReconnecting) return { state: 'reconnecting', label: 'Reconnecting…' };
  if (prompted) return { state: 'checking', label: `Was ${prompted.reference} meant?` };
  if (pendingBook) return { state: 'checking', label: `${pendingBook}…` };
  if (news.isSongHeld) return { state: 'rest', label: 'Song following paused' };
  return { state: 'rest', label: phoneName ? `Listening with ${phoneName}…` : 'Listening…' };
}

/** What has just happened, to be shown for a moment. A verse that was confirmed is on its way, and not missed. */
export function passingIndicator(
  before: ListeningNews,
  now: ListeningNews,
  wasDismissed: (entryId: string) => boolean,
): ListeningIndicator | null {
  const { current } = now;
  if (current && current.id !== before.current?.id) return { state: 'found', label: current.reference };

  const isMissed = before.prompted && !now.prompted && wasDismissed(before.prompted.id);
  return isMissed ? { state: 'missed', label: 'Didn’t catch that one' } : null;
}
