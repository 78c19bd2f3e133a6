/*
 * Carries styling between a preset and its pack, in both directions. One function reads fonts and
 * colours out of a preset to form a pack's starting tokens; the other writes a pack's tokens back
 * into the nodes bound to them. Both cover the preset's own nodes as well as those on its layout
 * pages.
 */
import type { PresetDocument } from '../document';
import { listLayoutPages, mapLayoutPages } from '../layouts/layoutPages';
import { DEFAULT_FONT_FAMILY, type PresetNode } from '../node';
import { nodeRoleOf, type TextRole } from '../roles/textRole';
import type { PackTokens, TextTokens } from './presetPack';
import { linkedTokensOf } from './tokenStyling';

const HEADING_ROLES: TextRole[] = ['slide-title', 'song-title', 'verse-address', 'passage-address'];
const BODY_ROLES: TextRole[] = ['slide-body', 'song-lyrics', 'verse', 'passage-text', 'slide-quote'];

function textTokensOf(node: PresetNode | undefined, fontWeight: string, lineHeight: number): TextTokens {
  // `||` also replaces an empty family or weight and a line height of 0, while `??` replaces only
  // a missing value. Size and fill have no fallback, so both stay undefined when no node was
  // found.
  return {
    fontFamily: node?.fontFamily || DEFAULT_FONT_FAMILY,
    fontWeight: node?.fontWeight || fontWeight,
    fontStyle: node?.fontStyle ?? 'normal',
    letterSpacing: node?.letterSpacing ?? 0,
    lineHeight: node?.lineHeight || lineHeight,
    textTransform: 'none',
    defaultFontSize: node?.fontSize,
    defaultFill: node?.fill,
  };
}

/** The tokens with which a pack made from this preset starts. */
export function deriveTokensFromPreset(preset: PresetDocument): PackTokens {
  // The preset's own nodes come first, so they win over layout pages. The role lists give no
  // priority: the first node with any listed role is taken.
  const nodes = [...preset.nodes, ...listLayoutPages(preset.layouts).flatMap((page) => page.nodes)];
  const heading = nodes.find((node) => HEADING_ROLES.includes(nodeRoleOf(node)));
  const body = nodes.find((node) => BODY_ROLES.includes(nodeRoleOf(node)));

  return {
    heading: textTokensOf(heading, '700', 1.2),
    body: textTokensOf(body, '400', 1.4),
    colors: {
      primary: heading?.fill || '#FFFFFF',
      secondary: body?.fill || '#E5E7EB',
      accent: '#3B82F6',
      background: preset.canvasBackground || '#000000',
    },
  };
}

/** A preset's nodes with the pack's values written into the bound ones; none when all have them already. */
export function writeTokensIntoPreset(
  preset: PresetDocument,
  tokens: PackTokens,
): Partial<PresetDocument> | undefined {
  // Tokens are spread last so that the pack wins. An unbound node gets an empty spread and keeps
  // its content.
  const restyle = (nodes: PresetNode[]) =>
    nodes.map((node) => ({ ...node, ...linkedTokensOf(node, tokens) }));
  // Both sides of the comparison below need the same `{}` for a preset without layouts, because
  // JSON leaves out an undefined member.
  const { nodes, layouts = {} } = preset;
  const restyled = { nodes: restyle(nodes), layouts: mapLayoutPages(layouts, restyle) };

  // The comparison depends on key order. Overwriting a key through a spread keeps its place, so
  // equal values give equal text.
  return JSON.stringify(restyled) === JSON.stringify({ nodes, layouts }) ? undefined : restyled;
}
