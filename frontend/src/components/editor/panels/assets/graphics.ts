/*
 * Gathers the decorative graphics as pairs of name and SVG source. The `?raw` suffix makes Vite
 * import each file's text and not its URL, so one string can serve both preview and node.
 */
import blueLine from '@/assets/graphics/blue-line.svg?raw';
import brushStroke from '@/assets/graphics/brush-stroke.svg?raw';
import commaGlyph from '@/assets/graphics/comma-glyph.svg?raw';
import inkSplatter from '@/assets/graphics/ink-splatter.svg?raw';
import paintSplatter from '@/assets/graphics/paint-splatter.svg?raw';
import scribble from '@/assets/graphics/scribble.svg?raw';
import tornPaper from '@/assets/graphics/torn-paper.svg?raw';

/**
 * The array order is the display order, and `name` is also the React key of the tile, so it has to
 * be unique.
 */
export const GRAPHICS = [
  { name: 'Brush Stroke', svg: brushStroke },
  { name: 'Ink Splatter', svg: inkSplatter },
  { name: 'Paint Splatter', svg: paintSplatter },
  { name: 'Torn Paper', svg: tornPaper },
  { name: 'Scribble', svg: scribble },
  { name: 'Blue Line', svg: blueLine },
  { name: 'Comma Glyph', svg: commaGlyph },
];
