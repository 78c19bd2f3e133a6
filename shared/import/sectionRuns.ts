import { runsOf } from '../utils/collections/runsOf';

/** Neighbouring slides that share a label; the empty label marks slides without a section. */
export interface SectionRun {
  label: string;
  slideCount: number;
}

export function buildSectionRuns(labels: readonly string[]): SectionRun[] {
  return runsOf(labels, (label) => label).map(({ key, items }) => ({ label: key, slideCount: items.length }));
}

/** Groups entries by label, where a label holds until the next one. */
export function inferSectionRuns<Item>(
  entries: readonly { rawLabel?: string; item: Item }[],
): { label: string; items: Item[] }[] {
  let label = '';
  const runs = runsOf(entries, ({ rawLabel }) => {
    label = rawLabel || label;
    return label;
  });

  return runs.map(({ key, items }) => ({ label: key, items: items.map(({ item }) => item) }));
}
