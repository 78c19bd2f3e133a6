/*
 * Checks for the catalogue's preset and interface fonts that the generated rules cover basic Latin
 * in each listed weight, and in italics where the entry offers them.
 */
import { expect, test } from 'vitest';
import { FONT_CATALOG } from '../../shared/fonts/fontCatalog';
import { fontFaceRules } from './bundledFonts';

test.each([...FONT_CATALOG.presetFonts, ...FONT_CATALOG.uiFonts])(
  '$family ships Latin letters in every weight and style on offer',
  (entry) => {
    const latin = fontFaceRules(entry).filter((rule) => rule.includes('U+0000-00FF'));

    for (const style of entry.italic ? ['normal', 'italic'] : ['normal']) {
      // A weight of "100 900" becomes [100, 900] and covers 400; a single "400" becomes [400] and
      // covers just itself.
      const ranges = latin
        .filter((rule) => rule.includes(`font-style: ${style}`))
        .map((rule) => /font-weight: ([\d ]+)/.exec(rule)?.[1]?.split(' ').map(Number) ?? []);
      const missing = entry.weights.filter(
        (weight) => !ranges.some((range) => weight >= Math.min(...range) && weight <= Math.max(...range)),
      );

      expect(missing).toEqual([]);
    }
  },
);
