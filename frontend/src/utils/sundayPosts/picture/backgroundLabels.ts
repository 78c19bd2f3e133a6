import { SOCIAL_PICTURE_MOODS, SOCIAL_PICTURE_OCCASIONS, SOCIAL_PICTURE_SUBJECTS } from '@cloud/postWriter';
import { PICTURE_LIGHTS, type PictureLight } from './lumaMap';
import { POST_TYPES, type PostType } from './postPicture';

/** What a background's tags can say of it, such as "season:easter". */
const BACKGROUND_LABELS = {
  post: POST_TYPES,
  temp: ['warm', 'neutral', 'cool'],
  light: PICTURE_LIGHTS,
  mood: SOCIAL_PICTURE_MOODS,
  season: ['spring', 'summer', 'fall', 'winter', ...SOCIAL_PICTURE_OCCASIONS],
  subject: SOCIAL_PICTURE_SUBJECTS,
  /** Subjects of a season that may also be shown outside it, when the words speak of them. */
  anytime: ['tomb', 'thorns'],
} as const;

type Label<Key extends keyof typeof BACKGROUND_LABELS> = (typeof BACKGROUND_LABELS)[Key][number];

export type BackgroundSeason = Label<'season'>;
export type BackgroundSubject = Label<'subject'>;
export type BackgroundMood = Label<'mood'>;

export interface BackgroundLabelSet {
  post: PostType[];
  subject: BackgroundSubject[];
  anytime: Label<'anytime'>[];
  temp?: Label<'temp'>;
  light?: PictureLight;
  mood?: BackgroundMood;
  season?: BackgroundSeason;
}

const memberOf = <Value extends string>(values: readonly Value[], text: string) =>
  values.find((value) => value === text);

/** A tag of an unknown key is for somebody else. One with an unknown value cannot be used. */
export function parseBackgroundTags(tags: readonly string[]): {
  labels: BackgroundLabelSet;
  unusableTags: string[];
} {
  const labels: BackgroundLabelSet = { post: [], subject: [], anytime: [] };
  const unusableTags = tags.filter((tag) => !readTag(tag, labels));
  return { labels, unusableTags };
}

/** False for a value that its key does not have, or a second one where there can be only one. */
function readTag(tag: string, labels: BackgroundLabelSet): boolean {
  const colon = tag.indexOf(':');
  const key = tag.slice(0, Math.max(colon, 0));
  const text = tag.slice(colon + 1);

  switch (key) {
    case 'post':
    case 'subject':
    case 'anytime':
      return addLabel<string>(labels[key], memberOf<string>(BACKGROUND_LABELS[key], text));
    case 'temp':
    case 'light':
    case 'mood':
    case 'season': {
      const value = memberOf<string>(BACKGROUND_LABELS[key], text);
      if (!value || (labels[key] && labels[key] !== value)) return false;
      Object.assign(labels, { [key]: value });
      return true;
    }
    default:
      return true;
  }
}

function addLabel<Value>(list: Value[], value: Value | undefined): boolean {
  if (value === undefined) return false;
  if (!list.includes(value)) list.push(value);
  return true;
}
