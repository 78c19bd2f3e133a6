/**
 * Holds the words and picture names from which seedSampleService builds the first service. Each
 * picture is matched to an ingested photo by its exact file name, and one without a match is left
 * out with a warning. The order of the entries is their order in the timeline.
 */
export interface SamplePicture {
  file: string;
  title: string;
}

/**
 * Each entry becomes one media group, unless none of its pictures was ingested.
 */
export const SAMPLE_MEDIA_GROUPS: Array<{ title: string; pictures: SamplePicture[] }> = [
  {
    title: 'Start here',
    pictures: [
      { file: 'start-here.jpg', title: 'This is a sample service' },
      { file: 'present-a-slide.jpg', title: 'Click a slide to show it' },
      { file: 'build-your-service.jpg', title: 'Drag in what you need' },
    ],
  },
  {
    title: 'Welcome',
    pictures: [
      { file: 'welcome.jpg', title: 'Welcome' },
      { file: 'a-quiet-moment.jpg', title: 'Be still' },
    ],
  },
];

/**
 * A single verse has no verseEnd, as in Matthew 11:28. The translation is not given here but added
 * when the slides are made.
 */
export const SAMPLE_VERSES = [
  {
    reference: 'Psalm 121:1-2',
    book: 'Psalms',
    chapter: 121,
    verseStart: 1,
    verseEnd: 2,
    text: 'I will lift up mine eyes unto the hills, from whence cometh my help. My help cometh from the LORD, which made heaven and earth.',
  },
  {
    reference: 'Matthew 11:28',
    book: 'Matthew',
    chapter: 11,
    verseStart: 28,
    text: 'Come unto me, all ye that labour and are heavy laden, and I will give you rest.',
  },
];

/**
 * Each inner array is one slide, numbered by its place from 1. Everything beside verses is handed
 * to the song group as it is, so a field added here goes there too.
 */
export const SAMPLE_SONG = {
  title: 'Amazing Grace',
  artist: 'John Newton',
  copyright: 'Public Domain',
  verses: [
    [
      'Amazing grace, how sweet the sound',
      'That saved a wretch like me',
      'I once was lost, but now am found',
      'Was blind, but now I see',
    ],
    [
      '’Twas grace that taught my heart to fear',
      'And grace my fears relieved',
      'How precious did that grace appear',
      'The hour I first believed',
    ],
    [
      'Through many dangers, toils and snares',
      'I have already come',
      '’Tis grace hath brought me safe thus far',
      'And grace will lead me home',
    ],
    [
      'When we’ve been there ten thousand years',
      'Bright shining as the sun',
      'We’ve no less days to sing God’s praise',
      'Than when we’d first begun',
    ],
  ],
};

/**
 * Inserted one by one after the song, without a group.
 */
export const SAMPLE_CLOSING_PICTURES: SamplePicture[] = [
  { file: 'stay-for-coffee.jpg', title: 'Stay for coffee' },
  { file: 'go-in-peace.jpg', title: 'Go in peace' },
];
