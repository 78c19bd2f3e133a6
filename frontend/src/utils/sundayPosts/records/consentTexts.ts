/*
 * Holds the wording with which a church agrees to the feature: the labels of the consent prompt,
 * and the terms themselves as pairs of heading and text. Both are plain constants, and the
 * templates take in SUNDAY_POSTS_NAME once, when the module loads. No code here ties the wording
 * to its version. `needsAgreeAgain` compares only the stored `promptVersion` with
 * POSTS_TERMS_VERSION, so a church that agreed before is not asked again when the texts alone are
 * edited.
 */
import { SUNDAY_POSTS_NAME } from '../wording/postLooks';

/**
 * The outer texts serve the first agreement. `again` replaces only the title, the intro and the
 * button for a church that agreed to older terms. It has no ticks, terms link or "Not now" of its
 * own, so a prompt that needs those while asking again has to take them from the outer level.
 */
export const CONSENT_TEXTS = {
  title: `Turn on ${SUNDAY_POSTS_NAME}`,
  intro: `${SUNDAY_POSTS_NAME} drafts social posts for your church from your services. Nothing is posted until someone at your church approves it.`,
  termsHeading: `${SUNDAY_POSTS_NAME} terms`,
  termsLink: 'Read the full Terms of Service',
  termsTick: `I agree to the ${SUNDAY_POSTS_NAME} terms for our church.`,
  speakerTick:
    'Our church has permission from the people who speak at our services, including guest speakers, to share what they say.',
  agree: 'Agree and turn on',
  notNow: 'Not now',
  again: {
    title: `We updated the ${SUNDAY_POSTS_NAME} terms`,
    intro: `Please read them and agree again to keep using ${SUNDAY_POSTS_NAME}. Nothing is posted until someone at your church approves it.`,
    agree: 'Agree and continue',
  },
} as const;

/** A change of these is a new version of the terms (`POSTS_TERMS_VERSION`). */
export const CONSENT_TERMS: readonly { heading: string; text: string }[] = [
  {
    heading: 'What it does.',
    text: `${SUNDAY_POSTS_NAME} drafts posts for your church's social media from what is saved for your services: what was on the screens, the verses that were shown, song titles, and what was said while the microphone was on. It uses services held after you turn it on, and an earlier one only when someone at your church picks it.`,
  },
  {
    heading: 'What it leaves out.',
    text: 'Song lyrics never go into a post. Bible text is written into a post only from translations that anyone may use freely. If your church adds another translation itself, it must be credited.',
  },
  {
    heading: 'Who sees it.',
    text: 'The words go to a service provider only to write your drafts, as section 6 of our Privacy Policy says. They are not sold, not used for advertising and not used to make products.',
  },
  {
    heading: 'You decide what is posted.',
    text: "Drafts are made by software and can be wrong. Nothing is posted until someone at your church approves it, or your church turns on automatic posting, which is a separate choice. The posts that go out are your church's own, and its responsibility.",
  },
  {
    heading: 'The people who speak.',
    text: 'Your church confirms that it has permission from its speakers, guest speakers included, to share what they say, and leaves out the words of anyone who asks.',
  },
  {
    heading: 'Facebook and Instagram.',
    text: 'Posts go only to the accounts that your church connects. Those services have rules of their own.',
  },
  {
    heading: 'Turning it off.',
    text: `An owner or admin can turn ${SUNDAY_POSTS_NAME} off at any time in Options. Drafting stops at once, and nothing more is posted. Drafts and unsent posts are kept for 30 days in case you turn it back on, and then deleted. Published posts stay on your accounts. What Orvane keeps for other features, such as the text of each service on this computer, is not deleted.`,
  },
  {
    heading: 'Changes.',
    text: 'When these terms change, your church is asked again before its services are used under the new ones.',
  },
];
