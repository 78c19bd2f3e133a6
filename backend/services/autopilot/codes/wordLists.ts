// The relay has the same lists. A word more or less here, and codes no longer match.

const listOf = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));

/** Too common to be keywords of a slide. */
export const STOPWORDS = listOf(`
  a about after all already also am an and another any are as at be been before being between both but by can could did
  do does down each even every few for from had has have he her here him how i if in into is it its just let lets many
  may me might more most much my no nor not of on only or other our out over shall she should so some still than that the
  their them then there these they this those through to too under up us very was we were what when where which who why
  will with would yet you your
`);

/** Those of them that a slide of few keywords gets back. */
export const RESTORABLE_STOPWORDS = listOf('down from into no not out to up');

/** Too common to be among the first words that a slide is known by. */
export const ANCHOR_STOPWORDS = listOf(`
  a again all am an and any are as at be but by can could did do does down for from had has have he her him his i if in
  into is it may me might more most my no not of on or our out over shall should so some that the their they this to under
  up us was we were will with would yes you your
`);

/** Too common in songs to tell one line from another. */
export const FOLLOWER_STOPWORDS = listOf(`
  a all am an and are as at be been but by can could did do down every for from had has have he her here hey his i in is
  it its la let me my na no not of oh on ooh or our out over she so that the them there these they this those to up us was
  we were whoa will with woah would yeah yes you you're your
`);
