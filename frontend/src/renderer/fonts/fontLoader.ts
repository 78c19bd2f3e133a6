import { parseEmphasisRuns } from '@shared/presets/emphasis';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '@shared/presets/node';

export interface FontVariant {
  family: string;
  weight: string | number;
  style: string;
}

export type StyledText = Pick<PresetNode, 'text' | 'fontFamily' | 'fontWeight' | 'fontStyle'>;

/** Every window keeps its own fonts, so each font is loaded into all of these. */
const documents = new Set<Document>([document]);
const requests = new Map<string, Set<string>>();
/** A font that cannot load counts as available: its fallback is then what is drawn and measured. */
const failedDescriptors = new Set<string>();
const listeners = new Set<() => void>();
let finishedLoads = 0;

const fontSetOf = (owner: Document): FontFaceSet | undefined => owner.fonts;
const quoted = (family: string) => `"${family.replace(/["\\]/g, '\\$&')}"`;

function announceFinishedLoad(): void {
  finishedLoads += 1;
  for (const listener of listeners) listener();
}

fontSetOf(document)?.addEventListener('loadingdone', announceFinishedLoad);
fontSetOf(document)?.addEventListener('loadingerror', announceFinishedLoad);

export const finishedFontLoads = {
  count: () => finishedLoads,
  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};

export function cssFontFamily(family: string | undefined): string {
  return `${quoted(family || DEFAULT_FONT_FAMILY)}, sans-serif`;
}

export function fontDescriptor({ family, weight, style }: FontVariant): string {
  return `${style} ${weight} 16px ${quoted(family)}`;
}

/** The faces a text draws with, its bold and italic words included. */
export function fontVariantsOfText({ text, fontFamily, fontWeight, fontStyle }: StyledText): FontVariant[] {
  return distinct(
    [{ bold: false, italic: false }, ...parseEmphasisRuns(text)].map(({ bold, italic }) => ({
      family: fontFamily || DEFAULT_FONT_FAMILY,
      weight: bold ? boldWeightFor(fontWeight) : (fontWeight ?? 'normal'),
      style: italic ? 'italic' : (fontStyle ?? 'normal'),
    })),
  );
}

export function fontVariantsOf(nodes: readonly PresetNode[]): FontVariant[] {
  return distinct(nodes.filter((node) => node.type === 'text').flatMap(fontVariantsOfText));
}

/** A bold word must stand out in a text that is heavy already. */
export function boldWeightFor(weight: string | number | undefined): number {
  return weight === 'bold' || Number(weight) >= 600 ? 900 : 700;
}

function distinct(variants: FontVariant[]): FontVariant[] {
  return [...new Map(variants.map((variant) => [fontDescriptor(variant), variant])).values()];
}

/** Whether the page can measure `text` in this face now. Each alphabet of a font is a file of its own. */
export function isFontAvailable(variant: FontVariant, text = ' '): boolean {
  const descriptor = fontDescriptor(variant);

  try {
    return failedDescriptors.has(descriptor) || (fontSetOf(document)?.check(descriptor, text) ?? true);
  } catch {
    return true;
  }
}

async function loadInto(owner: Document, descriptor: string, text: string): Promise<void> {
  try {
    await fontSetOf(owner)?.load(descriptor, text);
  } catch {
    if (owner !== document || failedDescriptors.has(descriptor)) return;

    failedDescriptors.add(descriptor);
    announceFinishedLoad();
  }
}

/** Loads a face into the page and every output window. Never rejects. */
export async function loadFont(variant: FontVariant, text = ' '): Promise<void> {
  const descriptor = fontDescriptor(variant);
  requests.set(descriptor, new Set([...(requests.get(descriptor) ?? []), ...text]));

  await Promise.all([...documents].map((owner) => loadInto(owner, descriptor, text)));
}

/** Gives a window that carries the page's stylesheets the fonts loaded so far, and all later ones. */
export function shareFontsWith(owner: Document): () => void {
  documents.add(owner);
  for (const [descriptor, characters] of requests) void loadInto(owner, descriptor, [...characters].join(''));

  return () => documents.delete(owner);
}
