import { parseEmphasisRuns } from '@shared/presets/emphasis';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '@shared/presets/node';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { createRendererLogger } from '@/utils/logger';

export interface FontVariant {
  family: string;
  weight: string | number;
  style: string;
}

export type StyledText = Pick<PresetNode, 'text' | 'fontFamily' | 'fontWeight' | 'fontStyle'>;

const FAILURE_LOG_MS = 60_000;

const logger = createRendererLogger('FontReadinessGate');

/** Every window keeps its own fonts, so each font is loaded into all of these. */
const documents = new Set<Document>([document]);
const requests = new Map<string, Set<string>>();
/** A font that cannot load counts as available: its fallback is then what is drawn and measured. */
const failedDescriptors = new Set<string>();
const listeners = new ChangeListeners();
let finishedLoads = 0;

const fontSetOf = (owner: Document): FontFaceSet | undefined => owner.fonts;
const quoted = (family: string) => `"${family.replace(/["\\]/g, '\\$&')}"`;

function announceFinishedLoad(): void {
  finishedLoads += 1;
  listeners.notify();
}

fontSetOf(document)?.addEventListener('loadingdone', announceFinishedLoad);
fontSetOf(document)?.addEventListener('loadingerror', announceFinishedLoad);

export const finishedFontLoads = {
  count: () => finishedLoads,
  subscribe(listener: () => void): () => void {
    return listeners.add(listener);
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

/**
 * Whether `text` can be measured in this face, which the page does, and drawn in `owner`.
 * Each alphabet of a font is a file of its own.
 */
export function isFontAvailable(variant: FontVariant, text = ' ', owner = document): boolean {
  const descriptor = fontDescriptor(variant);
  const isLoadedIn = (each: Document) => fontSetOf(each)?.check(descriptor, text) ?? true;

  try {
    return (
      failedDescriptors.has(descriptor) || (isLoadedIn(document) && (owner === document || isLoadedIn(owner)))
    );
  } catch {
    return true;
  }
}

async function loadInto(owner: Document, descriptor: string, text: string): Promise<void> {
  try {
    await fontSetOf(owner)?.load(descriptor, text);
  } catch (error) {
    logger.throttle(descriptor, FAILURE_LOG_MS, 'error', `Failed to load font ${descriptor}:`, error);
    if (owner !== document || failedDescriptors.has(descriptor)) return;

    failedDescriptors.add(descriptor);
    announceFinishedLoad();
  }
}

/**
 * Loads a face into the page and every output window, but waits only for the page and `owner`:
 * a window that stalls or closes must not keep the words off the others. Never rejects.
 */
export async function loadFont(variant: FontVariant, text = ' ', owner = document): Promise<void> {
  const descriptor = fontDescriptor(variant);
  requests.set(descriptor, new Set([...(requests.get(descriptor) ?? []), ...text]));

  const loads = new Map([...documents].map((each) => [each, loadInto(each, descriptor, text)]));
  await Promise.all([loads.get(document), loads.get(owner)]);
}

/** Gives a window that carries the page's stylesheets the fonts loaded so far, and all later ones. */
export function shareFontsWith(owner: Document): () => void {
  documents.add(owner);
  for (const [descriptor, characters] of requests) void loadInto(owner, descriptor, [...characters].join(''));

  return () => documents.delete(owner);
}
