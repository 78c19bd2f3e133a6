import type { ImportedSong } from '@shared/import/importedSong';
import { buildSectionRuns, inferSectionRuns } from '@shared/import/sectionRuns';
import { splitIntoLines } from '../formats/stripRtf';

/** The form in which the readers hold slides while they work. */
export interface LabelledSlide {
  /** Empty when the slide belongs to no section. */
  label: string;
  lines: string[];
}

export function toSlidesAndSections(
  slides: readonly LabelledSlide[],
): Pick<ImportedSong, 'slides' | 'sections'> {
  const labels = slides.map(({ label }) => label);
  return {
    slides: slides.map(({ lines }) => lines),
    ...(labels.some(Boolean) && { sections: buildSectionRuns(labels) }),
  };
}

/** A label holds until the next one. A slide without lines passes its label on and is dropped. */
export function carryLabelsForward(slides: readonly LabelledSlide[]): LabelledSlide[] {
  const runs = inferSectionRuns(slides.map(({ label, lines }) => ({ rawLabel: label, item: lines })));
  return runs.flatMap(({ label, items }) =>
    items.filter((lines) => lines.length > 0).map((lines) => ({ label, lines })),
  );
}

/** One slide for each stanza of a text. `labelOf` tells whether a stanza's first line names its section. */
export function splitStanzas(text: string, labelOf: (line: string) => string | undefined): LabelledSlide[] {
  const stanzas = text.split(/(?:\r?\n){2,}/).map(splitIntoLines);

  return carryLabelsForward(
    stanzas.map((lines) => {
      const label = labelOf(lines[0] ?? '');
      return label ? { label, lines: lines.slice(1) } : { label: '', lines };
    }),
  );
}
