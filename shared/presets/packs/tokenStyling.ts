/*
 * Works out the final style of text nodes bound to a pack by stacking partial styles. Each layer
 * holds only members that have a value, so a weaker layer shows through wherever a stronger one is
 * silent. `applyPackTokens` derives the preset's theme once, then looks up the role style and
 * linked tokens for each bound node. Nodes that are not text or have no binding come back as the
 * same objects.
 */
import type { PresetDocument } from '../document';
import { DEFAULT_FONT_FAMILY, DEFAULT_LINE_HEIGHT, type PresetNode } from '../node';
import { defaultFontSizeOf } from '../roles/roleBindings';
import { effectiveRoleOf, nodeRoleOf, type TextRole } from '../roles/textRole';
import type { PackTokens, TextTokens } from './presetPack';

const STYLE_KEYS = [
  'fontSize',
  'fontFamily',
  'fontWeight',
  'fill',
  'lineHeight',
  'align',
  'verticalAlign',
  'shadow',
] as const;
type TextStyle = Pick<PresetNode, (typeof STYLE_KEYS)[number]>;

/**
 * There is no size here because it depends on the role and the canvas height, so `applyPackTokens`
 * adds it.
 */
const DEFAULT_TEXT_STYLE: TextStyle = {
  fontFamily: DEFAULT_FONT_FAMILY,
  fontWeight: '400',
  fill: '#FFFFFF',
  lineHeight: DEFAULT_LINE_HEIGHT,
  align: 'center',
  verticalAlign: 'middle',
};

/** The named members of a record that have a value. */
function valuesOf<Source extends object>(
  source: Source | undefined,
  keys: readonly string[],
): Partial<Source> {
  const values: Partial<Source> = {};
  // Looping over an undefined source runs zero times and gives `{}`. Null, undefined and empty
  // strings are dropped but 0 is kept: `{ fontSize: 0, fill: '' }` becomes `{ fontSize: 0 }`.
  for (const key in source) {
    if (source && keys.includes(key) && (source[key] ?? '') !== '') values[key] = source[key];
  }
  return values;
}

function shownTextNodes(preset: PresetDocument): PresetNode[] {
  return preset.nodes.filter((node) => node.type === 'text' && node.visible !== false);
}

function commonestFamily(nodes: PresetNode[]): string | undefined {
  const families = nodes.flatMap((node) => node.fontFamily ?? []);
  const count = (family: string) => families.filter((other) => other === family).length;
  // The sort is stable, so a tie goes to the family met first: A, B, B, A gives A. With no
  // families the result is undefined.
  return families.toSorted((a, b) => count(b) - count(a))[0];
}

/** A preset's overall look: its own theme, else that of its largest text in its commonest family. */
function themeStyleOf(preset: PresetDocument): TextStyle {
  // A stored theme is used alone, even if it sets only a colour; the nodes are then not examined.
  // Its size, colour and shadow are renamed to the node's names for them.
  if (preset.theme) {
    const { baseFontSize, textColor, textShadow, ...font } = preset.theme;
    return valuesOf({ ...font, fontSize: baseFontSize, fill: textColor, shadow: textShadow }, STYLE_KEYS);
  }

  const sized = shownTextNodes(preset).filter((node) => (node.fontSize ?? 0) > 0);
  const largest = sized.toSorted((a, b) => (b.fontSize ?? 0) - (a.fontSize ?? 0))[0];
  // The commonest family replaces the largest node's own: one 80 px box in A and two 40 px boxes
  // in B give size 80 in B. Without sized text, the style ends up empty.
  const style = { ...largest, fontFamily: commonestFamily(sized) };
  // Alignment is left out, so the largest box does not decide how other boxes are aligned.
  return valuesOf(style, ['fontSize', 'fontFamily', 'fontWeight', 'fill', 'lineHeight', 'shadow']);
}

function roleStyleOf(preset: PresetDocument, role: TextRole): TextStyle {
  // Once a preset has `roleStyles`, a role missing from it gets an empty style; its nodes are not
  // searched instead.
  if (preset.roleStyles) {
    const stored = preset.roleStyles[role];
    return valuesOf({ ...stored, shadow: stored?.textShadow }, STYLE_KEYS);
  }

  // `effectiveRoleOf` leaves free text without a role, so an unmarked box cannot become the model
  // for "plain-text".
  const isStyled = (node: PresetNode) => effectiveRoleOf(node) === role && (node.fontSize || node.fontFamily);
  return valuesOf(shownTextNodes(preset).find(isStyled), STYLE_KEYS);
}

/** The values that a node takes from the token group it is bound to. */
export function linkedTokensOf({ tokenBinding }: PresetNode, tokens: PackTokens): TextTokens {
  const bucket = tokenBinding?.bucket;
  if (bucket !== 'heading' && bucket !== 'body') return {};
  return valuesOf(tokens[bucket], tokenBinding?.linkedProperties ?? []);
}

/**
 * Restyles the bound text nodes. From weakest to strongest: the role's default, the preset's theme,
 * its style for the role, the node, the pack, and what the operator overrode by hand.
 */
export function applyPackTokens(
  preset: PresetDocument,
  nodes: PresetNode[],
  { packTokens, canvasHeight }: { packTokens: PackTokens; canvasHeight: number },
): PresetNode[] {
  const theme = themeStyleOf(preset);

  return nodes.map((node) => {
    if (node.type !== 'text' || !node.tokenBinding) return node;

    const role = nodeRoleOf(node);
    // Later spreads win, so the order is the precedence. For a "song-title" on a canvas 1080 high,
    // the size starts at 38; a theme size of 60 replaces it, the node's own 72 replaces that, and
    // a manual 90 beats them all. The pack has no say in size, since only its family, weight and
    // line height pass.
    const style: TextStyle = {
      ...DEFAULT_TEXT_STYLE,
      fontSize: defaultFontSizeOf(role, canvasHeight),
      ...theme,
      ...roleStyleOf(preset, role),
      ...valuesOf(node, STYLE_KEYS),
      ...valuesOf(linkedTokensOf(node, packTokens), ['fontFamily', 'fontWeight', 'lineHeight']),
      ...valuesOf(node.manualOverrides, STYLE_KEYS),
    };
    // The default weight guarantees a value here, so the conversion cannot yield "undefined"; a
    // numeric weight such as 700 becomes "700".
    return { ...node, ...style, fontWeight: String(style.fontWeight) };
  });
}
