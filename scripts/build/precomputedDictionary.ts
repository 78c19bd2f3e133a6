import type { Plugin } from 'vite';

const MODULE = '/shared/song/phonetics/pronouncingDictionary.ts';

/** Gives the page the pronouncing dictionary as one string, which costs next to nothing to load. */
export function precomputedDictionary(): Plugin {
  return {
    name: 'precomputed-dictionary',
    enforce: 'pre',
    async load(id) {
      if (!id.endsWith(MODULE)) return null;

      const { DICTIONARY_TEXT } = await import('../../shared/song/phonetics/pronouncingDictionary');
      return {
        code: `export const DICTIONARY_TEXT = ${JSON.stringify(DICTIONARY_TEXT)};`,
        map: { mappings: '' },
      };
    },
  };
}
