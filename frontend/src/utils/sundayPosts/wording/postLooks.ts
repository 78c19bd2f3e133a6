/*
 * Holds the words and tones for the states of a post and picks the one that fits. postStatusLook
 * goes by status first; for drafts, scheduled posts and those that need a check it asks the flags
 * before using a plain label, and for failed posts it looks at how the targets ended. checkKindOf
 * is the shared rule for the flags, also used by the card and approval code, so a change to it
 * reaches those too.
 */
import type { PostFailReason } from '@cloud/sundayPosts';
import type { SundayPost } from '../records/sundayPost';

// The words for the state of a post, the same on every screen.

/** What people call this part of the program. */
export const SUNDAY_POSTS_NAME = 'Davede Vevud';
/**
 * Must stay above POST_CARD_TEXTS, whose template strings read it as soon as the module loads.
 */
export const CONNECTION_HINT = 'Check your internet connection and try again.';

export type PostTone = 'default' | 'quiet' | 'warning' | 'good' | 'problem';

export interface StatusLook {
  word: string;
  tone: PostTone;
}

/**
 * The Record type makes a new tone fail to compile until it has a class here. default and quiet
 * share one, so this table does not tell them apart.
 */
export const TONE_TEXT_CLASSES: Record<PostTone, string> = {
  default: 'text-secondary',
  quiet: 'text-secondary',
  warning: 'text-warning',
  good: 'text-success',
  problem: 'text-error',
};

export const isAttentionTone = (tone: PostTone) => tone === 'warning' || tone === 'problem';

/**
 * satisfies checks the shape of the entries yet keeps their exact keys, so a misspelt LOOKS key is
 * a type error and not an undefined look.
 */
const LOOKS = {
  toReview: { word: 'To review', tone: 'default' },
  checkTheWords: { word: 'Check the words', tone: 'warning' },
  checkTheVerse: { word: 'Check the verse', tone: 'warning' },
  scheduled: { word: 'Scheduled', tone: 'good' },
  approved: { word: 'Approved', tone: 'good' },
  posting: { word: 'Posting now', tone: 'quiet' },
  posted: { word: 'Posted', tone: 'good' },
  failed: { word: "Didn't post", tone: 'problem' },
  skipped: { word: 'Skipped', tone: 'quiet' },
  needsNewTime: { word: 'Needs a new time', tone: 'warning' },
} satisfies Record<string, StatusLook>;

/**
 * failedLookOf indexes this by platform, so a platform that posts can go to needs an entry.
 */
const PART_POSTED = {
  facebook: { word: 'Posted to Facebook only', tone: 'problem' },
  instagram: { word: 'Posted to Instagram only', tone: 'problem' },
} satisfies Record<string, StatusLook>;

/** Why a post did not go out. */
export const FAIL_SENTENCES: Record<PostFailReason, string | null> = {
  switched_off: `It stopped because ${SUNDAY_POSTS_NAME} was switched off.`,
  needs_reconnect: 'Reconnect this account in Accounts.',
  instagram_shape: "Instagram doesn't take this picture size.",
  instagram_daily_limit: "Instagram's daily post limit was reached.",
  not_sure_posted: 'This post may already be on your Page. Check your Page before posting again.',
  no_accounts: "No account was connected, so it wasn't sent.",
  gave_up: "It couldn't be sent after several tries. You can try again.",
  meta_refused: "Facebook or Instagram didn't accept this post.",
  no_picture: "This post has no picture, so it wasn't sent.",
  paused: 'It stopped because posts were paused.',
  other: null,
};

/**
 * Keyed by plain string, so a reason without an entry reads as undefined at run time; cardLookOf
 * turns that into null.
 */
export const HELD_NOTES: Record<string, string> = { paused: "It didn't go out because posts were paused." };

export const POST_CARD_TEXTS = {
  approve: 'Approve',
  schedulePost: 'Schedule post',
  postNow: 'Post now',
  edit: 'Edit',
  view: 'View',
  checkIt: 'Check it',
  undo: 'Undo',
  tryAgain: 'Try again',
  skipPost: 'Skip post',
  viewOnFacebook: 'View on Facebook',
  viewOnInstagram: 'View on Instagram',
  // An empty day gives the general label, which avoids a sentence that breaks off after "for".
  menuLabel: (day: string) => (day ? `More options for the post for ${day}` : 'More options for this post'),
  checkVerse: 'This has Bible words. Check that the credit is right.',
  goesOutNow: "It's going out now.",
  tryingAgain: 'Sending it again now.',
  stalePost: 'This post was changed on another computer. Your posts are up to date now.',
  postLocked: "This post is going out now, so it can't be changed.",
  needsLook: 'This post needs a look first.',
  pictureRequired: 'This post needs a picture first.',
  duePassed: "The time for this post has passed, so it can't be approved.",
  notSurePosted: 'This post may already be on your Page. Check your Page before posting again.',
  clockWrong: "Check your computer's clock, then try again.",
  approveFailed: `Couldn't approve this post. ${CONNECTION_HINT}`,
  undoFailed: `Couldn't undo that. ${CONNECTION_HINT}`,
  tryAgainFailed: `Couldn't send this post again. ${CONNECTION_HINT}`,
  moveFailed: `Couldn't change the time. ${CONNECTION_HINT}`,
  skipFailed: `Couldn't skip this post. ${CONNECTION_HINT}`,
  wentWrong: 'Something went wrong. Try again in a moment.',
};

/** What somebody must look at before the post goes out. */
export function checkKindOf({ flags }: Pick<SundayPost, 'flags'>): 'word' | 'verse' | null {
  // With both flags set the word check wins; the verse check shows once checkAWord is false.
  if (flags.checkAWord) return 'word';
  return flags.checkVerse ? 'verse' : null;
}

function checkLookOf(post: Pick<SundayPost, 'flags'>): StatusLook | null {
  const kind = checkKindOf(post);
  // A null kind passes straight through, which lets callers fall back with ??.
  return kind && { word: LOOKS.checkTheWords, verse: LOOKS.checkTheVerse }[kind];
}

/** A failed post may still have reached one of its accounts. */
function failedLookOf({ publish }: SundayPost): StatusLook {
  const targets = publish?.targets ?? [];
  const posted = targets.filter(({ status }) => status === 'posted');
  // A partial result needs both a posted and a failed target. One posted target beside another
  // that has not failed gives the plain failed look.
  if (posted.length === 0 || !targets.some(({ status }) => status === 'failed')) return LOOKS.failed;

  // The Set counts platforms, not accounts: two posted Facebook targets and a failed Instagram one
  // leave a single platform and read "Posted to Facebook only". With posted targets on both
  // platforms and a third that failed, others is not empty and the look is "Didn't post".
  const [platform, ...others] = new Set(posted.map((target) => target.platform));
  return platform && others.length === 0 ? PART_POSTED[platform] : LOOKS.failed;
}

/** `goesOutByItself`: whether an approved post is sent when its time comes. */
export function postStatusLook(post: SundayPost, goesOutByItself: boolean): StatusLook {
  switch (post.status) {
    case 'skipped':
      return LOOKS.skipped;
    case 'posted':
      return LOOKS.posted;
    case 'publishing':
      return LOOKS.posting;
    case 'failed':
      return failedLookOf(post);
    case 'needs_check':
      // The status alone is enough to ask for a look, so without a flag it falls back to "Check
      // the words".
      return checkLookOf(post) ?? LOOKS.checkTheWords;
    case 'scheduled':
      // An open flag outranks the approval, as it does in cardLookOf: a scheduled post with
      // checkVerse reads "Check the verse", not "Scheduled".
      return checkLookOf(post) ?? (goesOutByItself ? LOOKS.scheduled : LOOKS.approved);
    case 'draft':
      // held counts once no flag is open, so a held draft with checkAWord set asks for the check
      // first and for a new time afterwards.
      return checkLookOf(post) ?? (post.held ? LOOKS.needsNewTime : LOOKS.toReview);
  }
}
