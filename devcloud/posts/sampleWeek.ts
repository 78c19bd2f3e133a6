/*
 * Holds the sample posts that addSampleWeek copies into a book, and names the picture file of
 * each. Their order matters there, since the place in the list gives both the number in the id and
 * the days until the post is due. A new type or background for a sample needs a picture under the
 * new name.
 */
import type { NewSundayPost } from '@cloud/sundayPosts';

interface SamplePost extends Pick<NewSundayPost, 'type' | 'pictureText' | 'caption'> {
  /** The line under the words. */
  reference: string;
  backgroundId: string;
  /**
   * Goes into the design only when it is set. The song's post has it, with words that also stand
   * in its pictureText.
   */
  titleBold?: string;
  /**
   * Left out rather than false. A post that has it starts as 'needs_check' and cannot be scheduled
   * until the flag is cleared.
   */
  checkVerse?: true;
}

/**
 * The two line breaks set the tags apart from the caption before them.
 */
const HASHTAGS = '\n\n#GraceChapel #Sunday';

/** The posts of one service, in the order in which they go out. The pictures are painted from the same words. */
export const SAMPLE_POSTS: readonly SamplePost[] = [
  {
    type: 'quote',
    pictureText: 'Hope is not a wish. It is a hand that will not let go of you.',
    reference: 'Grace Chapel',
    backgroundId: 'dawn-valley',
    caption: `Some weeks we hold on to hope. Other weeks, hope holds on to us. Which kind of week is yours?${HASHTAGS}`,
  },
  {
    type: 'verse',
    pictureText:
      'I will lift up mine eyes unto the hills, from whence cometh my help. My help cometh from the LORD, which made heaven and earth.',
    reference: 'Psalm 121:1-2 (KJV)',
    backgroundId: 'night-stars',
    caption: `Where do you look first when the day gets heavy? This psalm was written for the road.${HASHTAGS}`,
    checkVerse: true,
  },
  {
    type: 'song',
    pictureText: 'On Sunday we sang Amazing Grace together',
    titleBold: 'Amazing Grace',
    reference: '',
    backgroundId: 'forest-morning',
    caption: `A song that many of us learned as children. Who first sang it to you?${HASHTAGS}`,
  },
  {
    type: 'takeaway',
    pictureText: 'Look up before you look around.',
    reference: 'Hope that holds',
    backgroundId: 'golden-hills',
    caption: `One small habit for this week: a minute outside, before the first message of the day.${HASHTAGS}`,
  },
  {
    type: 'question',
    pictureText: 'Who has carried you through this week?',
    reference: 'A question for this week',
    backgroundId: 'water-lake',
    caption: `Tell them today. And tell us, if you like: we would love to thank them too.${HASHTAGS}`,
  },
];

/**
 * The first sample gives 'quote-dawn-valley.jpg'. Two samples with the same type and background
 * would share a picture.
 */
export const samplePictureFile = (post: SamplePost) => `${post.type}-${post.backgroundId}.jpg`;
