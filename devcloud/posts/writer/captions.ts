/*
 * Puts together the words of posts from fixed lists. The caller's turn decides which line is used,
 * with no chance involved, so the same arguments give the same text. captionFor joins an opening
 * in the church's style to an invitation for the type of post, and songLineFor sets a title into
 * one of the song lines; both choose through pick.
 */
import type { SocialPostType, SocialWritingStyle, WeekRequest } from '@cloud/postWriter';

// What the stand-in's writer has to say. None of it repeats a source.

const OPENINGS: Record<SocialWritingStyle, readonly string[]> = {
  warm: [
    'We are still thinking about Sunday.',
    'For whoever needs it today.',
    'So good to be together this week.',
  ],
  lighthearted: [
    'Monday called. We told it to look at this first.',
    'Best served with coffee.',
    'No frowning past this point.',
  ],
  reverent: [
    'A thought to carry with you through the week.',
    'Be still for a moment.',
    'For a quiet minute today.',
  ],
  short: ['From Sunday.', 'Keep this.', 'For today.'],
};

/**
 * The lists differ in length, so a type with two invitations is back at its first on turn 2, and
 * one with three on turn 3.
 */
const INVITATIONS: Record<SocialPostType, readonly string[]> = {
  quote: [
    'Which part of your week needs to hear this?',
    'Send it to someone who could use a kind word today.',
    'Read it slowly, and then read it once more.',
  ],
  verse: [
    'Where do these words find you today?',
    'Try learning them by heart before the weekend.',
    'Read the whole chapter with us tonight.',
  ],
  song: [
    'Who taught it to you?',
    'It has been in our heads ever since. How about yours?',
    'Put it on while you make dinner tonight.',
  ],
  takeaway: ['One small thing to try before Friday.', 'What would this look like at your table?'],
  recap: ['Missed it? Come and see us this weekend.', 'Tell us what stayed with you.'],
  question: ['Tell us in the comments. We read every one.', 'Ask it at dinner, and listen for the answer.'],
};

/** The lines that the writer knows for the picture of a song. */
const SONG_LINES = [
  'On Sunday we sang {title}',
  'Still humming {title}',
  'Turn it up: {title}',
  '{title}, all week long',
];

export const QUESTIONS = [
  'What are you grateful for this week?',
  'Who could you call today, just to say hello?',
  'Where have you seen kindness lately?',
];

/** The next of a list, which begins again after its last. */
export const pick = <Value>(values: readonly Value[], turn: number) => values[turn % values.length] as Value;

export function captionFor(
  type: SocialPostType,
  turn: number,
  style: SocialWritingStyle,
  hashtags: WeekRequest['hashtags'] = { enabled: false },
): string {
  // The length of the type's name shifts the opening, so that types can open differently on the
  // same turn. On turn 0, quote has 5 letters and 5 % 3 gives the third opening, while song has 4
  // and gets the second.
  const text = `${pick(OPENINGS[style], turn + type.length)} ${pick(INVITATIONS[type], turn)}`;
  if (!hashtags.enabled) return text;

  // One leading # is taken off before one is added, so Easter and #Easter both become #Easter.
  const tags = ['Sunday', ...hashtags.own].map((tag) => `#${tag.replace(/^#/, '')}`);
  return `${text}\n\n${tags.join(' ')}`;
}

/** A line around a song's title that was not on a picture lately. */
export function songLineFor(title: string, turn: number, recent: readonly string[] = []): string {
  // The title goes in before the filter, because recent holds finished lines. The turn then counts
  // among the lines that are left: with the second one recent, turn 1 gives the third. If all four
  // are recent the result is undefined, for which rewritePost has a fallback.
  const lines = SONG_LINES.map((line) => line.replace('{title}', title));
  return pick(
    lines.filter((line) => !recent.includes(line)),
    turn,
  );
}
