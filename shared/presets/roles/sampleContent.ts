/** Fuller texts for previews of a design. */
export const SAMPLE_CONTENT = {
  reference: 'John 3:16',
  referenceWithVersion: 'John 3:16 KJV',
  verse:
    'For God so loved the world, that he gave his only begotten Son, that whosoever believeth in him should not perish, but have everlasting life.',
  lyrics: [
    'Amazing grace! How sweet the sound',
    'That saved a wretch like me!',
    'I once was lost, but now am found;',
    'Was blind, but now I see.',
  ].join('\n'),
  quote: 'Come unto me, all ye that labour and are heavy laden, and I will give you rest.',
  quoteReference: 'Matthew 11:28',
  longLyrics: [
    'A mighty fortress is our God,',
    'A bulwark never failing;',
    'Our helper He, amid the flood',
    'Of mortal ills prevailing:',
    'For still our ancient foe',
    'Doth seek to work us woe;',
    'His craft and power are great,',
    'And, armed with cruel hate,',
    'On earth is not his equal.',
  ].join('\n'),
} as const;
