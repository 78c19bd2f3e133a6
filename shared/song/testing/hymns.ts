/** Stanzas of public-domain hymns, a line between each pair of slashes. */
const stanza = (text: string) => text.split(' / ');

/**
 * Each entry is a whole stanza of four lines, so index 0 gives a stanza and not a line. Four lines
 * exceed the default of three to a slide, and 2 + 2 beats 3 + 1 because a line alone costs 8.
 */
export const AMAZING_GRACE = [
  'Amazing grace, how sweet the sound / That saved a wretch like me! / I once was lost, but now am found, / Was blind, but now I see.',
  "'Twas grace that taught my heart to fear, / And grace my fears relieved; / How precious did that grace appear / The hour I first believed.",
  "Through many dangers, toils and snares, / I have already come; / 'Tis grace hath brought me safe thus far, / And grace will lead me home.",
  'The Lord has promised good to me, / His word my hope secures; / He will my shield and portion be / As long as life endures.',
].map(stanza);

/**
 * The refrain is held once, apart from the verses, so a caller has to place it between them.
 */
export const BLESSED_ASSURANCE = {
  verses: [
    'Blessed assurance, Jesus is mine! / O what a foretaste of glory divine! / Heir of salvation, purchase of God, / Born of His Spirit, washed in His blood.',
    'Perfect submission, perfect delight, / Visions of rapture now burst on my sight; / Angels descending bring from above / Echoes of mercy, whispers of love.',
    'Perfect submission, all is at rest, / I in my Savior am happy and blest, / Watching and waiting, looking above, / Filled with His goodness, lost in His love.',
  ].map(stanza),
  refrain: stanza(
    'This is my story, this is my song, / Praising my Savior all the day long; / This is my story, this is my song, / Praising my Savior all the day long.',
  ),
};

/**
 * With no punctuation, a cut here can't lean on sentence ends or commas.
 */
export const ROCK_OF_AGES = stanza(
  'Rock of Ages, cleft for me / Let me hide myself in Thee / Let the water and the blood / From Thy wounded side which flowed / Be of sin the double cure / Save from wrath and make me pure',
);

export const FAIREST_LORD_JESUS = stanza(
  'Fair are the meadows, / Fairer still the woodlands, / Robed in the blooming garb of spring; / Jesus is fairer, / Jesus is purer, / Who makes the woeful heart to sing.',
);

/**
 * Slides of 3, 2 and 2 lines cost 8 in whatever order, so the breaks decide. The full stop after
 * "praise" makes a break there free, which puts the three lines first.
 */
export const COME_THOU_ALMIGHTY_KING = stanza(
  'Come, Thou Almighty King, / Help us Thy name to sing, / Help us to praise. / Father, all glorious, / O’er all victorious, / Come, and reign over us, / Ancient of Days.',
);

/**
 * Five lines need two slides, and 2 + 3 costs as much as 3 + 2. A break after the third line would
 * part "mind" from its rhyme "find".
 */
export const DEAR_LORD_AND_FATHER = stanza(
  'Dear Lord and Father of mankind, / Forgive our foolish ways; / Reclothe us in our rightful mind, / In purer lives Thy service find, / In deeper reverence, praise.',
);

export const HOLY_HOLY_HOLY = stanza(
  'Holy, holy, holy! Lord God Almighty! / Early in the morning our song shall rise to Thee; / Holy, holy, holy! merciful and mighty! / God in three Persons, blessed Trinity!',
);

/**
 * Cutting this into pairs would part "prayer" from "repair", and a break inside a rhyme costs 3
 * more.
 */
export const WHEN_MORNING_GILDS = stanza(
  'When morning gilds the skies / My heart awaking cries / May Jesus Christ be praised / Alike at work and prayer / To Jesus I repair / May Jesus Christ be praised',
);
