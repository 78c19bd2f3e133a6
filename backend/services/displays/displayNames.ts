/*
 * Turns a screen's label, its maker code and whether it is built in into a short name that people
 * can recognise. The brand is looked up first, then the device type is judged from the label and
 * the brand's entry. A label without a known brand is shown as it is, unless it is a mere
 * placeholder. Screens left without a name get their position instead. The display probes share
 * the same label clean-up through `vendorKey`, so that maker codes can be found again by label.
 */
import type { DisplayInfo } from '@shared/screens/displayInfo';
import { DISPLAY_BRANDS, type DisplayBrandEntry } from './displayBrands';

/**
 * Anchored at both ends: "HDMI-1" and "DP 2" count as no name, while "HDMI Lobby" is kept.
 */
const PLACEHOLDER_NAME =
  /^(display|unknown( display)?|generic (non-)?pnp monitor|default monitor|(hdmi|dp|dvi|vga|usb-?c|thunderbolt|displayport)([- ]?\d+)?)$/i;

const DEVICE_NOUN = { tv: 'TV', projector: 'projector' };

interface NamedDisplay {
  id: number;
  label: string;
  internal: boolean;
  vendorCode: string | null;
}

/**
 * The boundaries keep "ace" from matching inside "Palace".
 */
const wholeWord = (word: string) => new RegExp(`\\b${word}\\b`, 'i');

/** Without the counter that macOS appends to like names. */
function normalizeDisplayName(label = ''): string {
  return label.replace(/\s*\(\d+\)$/, '').trim();
}

/** Ties what the operating system says of a screen to the shell's display of that name. */
export function vendorKey(label: string): string {
  return normalizeDisplayName(label).toLowerCase();
}

/** Only when it is sure: a wrong "TV" is worse than a plain "screen". */
function deviceTypeOf(name: string, entry: DisplayBrandEntry): DisplayInfo['deviceType'] {
  if (/\b(tv|television)\b/i.test(name)) return 'tv';
  if (/\b(projector|pj|beamer)\b/i.test(name)) return 'projector';
  if (entry.onlyMakes) return entry.onlyMakes;

  // The brand word is cut out first, so that the model patterns are tested against the model
  // alone.
  const brandWord = entry.labelWords.map(wholeWord).find((word) => word.test(name));
  const model = brandWord ? name.replace(brandWord, '').trim() : name;
  if (entry.tvModels?.test(model)) return 'tv';
  return entry.projectorModels?.test(model) ? 'projector' : null;
}

export function classifyDisplayBrand(
  label: string,
  vendorCode: string | null,
): Pick<DisplayInfo, 'brand' | 'deviceType'> {
  const name = normalizeDisplayName(label);
  // A maker code found anywhere in the table beats a label word.
  const entry =
    DISPLAY_BRANDS.find(({ vendorCodes }) => vendorCode && vendorCodes.includes(vendorCode.toUpperCase())) ??
    DISPLAY_BRANDS.find(({ labelWords }) => labelWords.some((word) => wholeWord(word).test(name)));

  return { brand: entry?.brand ?? null, deviceType: entry ? deviceTypeOf(name, entry) : null };
}

function friendlyName({ label, internal, vendorCode }: NamedDisplay): string | null {
  if (internal) return 'Built-in screen';

  const { brand, deviceType } = classifyDisplayBrand(label, vendorCode);
  if (brand) return `${brand} ${deviceType ? DEVICE_NOUN[deviceType] : 'screen'}`;

  const name = normalizeDisplayName(label);
  return name && !PLACEHOLDER_NAME.test(name) ? name : null;
}

/** By display id, for displays in arrangement order. Screens of one name are numbered. */
export function friendlyDisplayNames(ordered: readonly NamedDisplay[]): Map<number, string> {
  const names = new Map<number, string>();

  // Screens without a name share the null group, so their number comes from the whole list:
  // unnamed, Lobby, Lobby gives "Display 1", "Lobby 1", "Lobby 2".
  for (const [name, namesakes] of Map.groupBy(ordered, friendlyName)) {
    for (const [index, display] of namesakes.entries()) {
      if (name === null) names.set(display.id, `Display ${ordered.indexOf(display) + 1}`);
      else names.set(display.id, namesakes.length > 1 ? `${name} ${index + 1}` : name);
    }
  }
  return names;
}
