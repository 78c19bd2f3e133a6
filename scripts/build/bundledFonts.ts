import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Plugin } from 'vite';
import { FONT_CATALOG, type FontCatalogEntry } from '../../shared/fonts/fontCatalog';

const STYLESHEET = '/styles/bundledFonts.css';
const PACKAGES = fileURLToPath(new URL('../../node_modules/', import.meta.url));
const SUBSETS_WITHOUT_WORDS = ['math', 'symbols', 'emoji'];

interface Face {
  weight: string;
  /** The part of the file name between the subset and the style. */
  fileWeight: string;
}

function readPackageJson<Content>(packageName: string, file: string): Content {
  return JSON.parse(readFileSync(`${PACKAGES}${packageName}/${file}`, 'utf8'));
}

/** One variable file holds every weight of a family, so it is preferred where it exists. */
function sourceOf({ googleId, weights }: FontCatalogEntry): { packageName: string; faces: Face[] } {
  const packageName = `@fontsource-variable/${googleId}`;
  if (!existsSync(PACKAGES + packageName)) {
    const faces = weights.map((weight) => ({ weight: `${weight}`, fileWeight: `${weight}` }));
    return { packageName: `@fontsource/${googleId}`, faces };
  }

  const { variable } = readPackageJson<{ variable: { wght: { min: string; max: string } } }>(
    packageName,
    'metadata.json',
  );
  return {
    packageName,
    faces: [{ weight: `${variable.wght.min} ${variable.wght.max}`, fileWeight: 'wght' }],
  };
}

/**
 * The `@font-face` rules of one family: WOFF2 only, a file for each alphabet. A window loads its fonts anew
 * whenever it is resized past a breakpoint, as on its way to full screen, so no other font may stand in meanwhile.
 */
export function fontFaceRules(entry: FontCatalogEntry): string[] {
  const { packageName, faces } = sourceOf(entry);
  const styles = entry.italic ? ['normal', 'italic'] : ['normal'];
  const subsets = Object.entries(readPackageJson<Record<string, string>>(packageName, 'unicode.json')).filter(
    ([subset]) => !SUBSETS_WITHOUT_WORDS.includes(subset),
  );

  return styles.flatMap((style) =>
    faces.flatMap(({ weight, fileWeight }) =>
      subsets.flatMap(([subset, unicodeRange]) => {
        const file = `${packageName}/files/${entry.googleId}-${subset}-${fileWeight}-${style}.woff2`;
        if (!existsSync(PACKAGES + file)) return [];

        return `@font-face {
          font-family: "${entry.family}";
          font-style: ${style};
          font-weight: ${weight};
          font-display: block;
          src: url("${file}") format("woff2");
          unicode-range: ${unicodeRange};
        }`;
      }),
    ),
  );
}

/** Fills the fonts stylesheet from the catalogue. A window fetches a file only when it draws with it. */
export function bundledFonts(): Plugin {
  return {
    name: 'bundled-fonts',
    enforce: 'pre',
    config: () => ({
      build: { assetsInlineLimit: (file) => (file.endsWith('.woff2') ? false : undefined) },
    }),
    transform(_source, id) {
      if (!id.endsWith(STYLESHEET)) return null;

      const families = [...FONT_CATALOG.presetFonts, ...FONT_CATALOG.uiFonts];
      return { code: families.flatMap(fontFaceRules).join('\n'), map: null };
    },
  };
}
