/*
 * Offers shapes, icons and graphics on three tabs, and a click on a tile adds that item to the
 * design. All three go through `addToDesign`, but their sources differ: shapes are described by
 * data, graphics are SVG text, and icons exist only as components, so their markup is read back
 * from the rendered tile. Icons and graphics then share `makeSvgNode`, each with its own box size.
 */
import { svgToDataUrl } from '@shared/svg/svgDataUrl';
import { useState } from 'react';
import { ShapeElement } from '@/components/drawing/shapes/ShapeElement';
import { Icon, SegmentedControl } from '@/components/ui';
import {
  BASIC_SHAPES,
  makeShapeNode,
  makeSvgNode,
  ROUNDED_SHAPES,
  type ShapeChoice,
} from '@/utils/editor/artwork';
import { AssetGroup, AssetScroller, AssetTile } from './AssetGroup';
import { addToDesign } from './addToDesign';
import { GRAPHICS } from './graphics';
import { ALL_ICONS, ICON_CATEGORIES, ICONS } from './iconCatalog';

const ICON_BOX_PX = 150;
const GRAPHIC_BOX_PX = 400;
/**
 * Shrinks a shape's real size to fit its tile: a width of 200 is previewed at 36. Width and height
 * use the same factor, so the proportions hold.
 */
const PREVIEW_SCALE = 0.18;

const SHAPE_TABS = [
  { value: 'shapes', label: 'Shapes' },
  { value: 'icons', label: 'Icons' },
  { value: 'graphics', label: 'Graphics' },
];

function ShapeTiles({ title, shapes }: { title: string; shapes: readonly ShapeChoice[] }) {
  // The preview's corner radius is halved instead of multiplied by `PREVIEW_SCALE`: a radius of 40
  // is drawn as 20, and a missing one as 0. The node is made from the unscaled `shape`. Filling
  // with `currentColor` lets the preview follow the tile's text color, hover included.
  return (
    <AssetGroup title={title}>
      <div className="grid grid-cols-3 gap-2">
        {shapes.map((shape) => (
          <AssetTile key={shape.label} onClick={() => addToDesign((canvas) => makeShapeNode(shape, canvas))}>
            <div className="grid h-12 place-items-center">
              <ShapeElement
                shapeType={shape.shapeType}
                cornerRadius={(shape.cornerRadius ?? 0) / 2}
                width={shape.size.width * PREVIEW_SCALE}
                height={shape.size.height * PREVIEW_SCALE}
                fill="currentColor"
              />
            </div>
            {shape.label}
          </AssetTile>
        ))}
      </div>
    </AssetGroup>
  );
}

/** The icon set is components, so an icon's markup is taken from the tile that shows it. */
function addIconOf(tile: HTMLElement): void {
  // Only the inside of the rendered svg is copied; this wrapper supplies the view box, the white
  // stroke and its width of 1.5, so the preview's size and styling do not carry over.
  // `preserveAspectRatio="none"` lets the drawing stretch with its box. The tile must already
  // contain its rendered icon.
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" preserveAspectRatio="none" fill="none" stroke="#FFFFFF" ' +
    `stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round">${tile.querySelector('svg')?.innerHTML}</svg>`;

  // `currentColor` depends on the text color around the svg, so any use of it in the copied markup
  // is fixed to the same white as the wrapper's stroke.
  addToDesign((canvas) => makeSvgNode(svg.replaceAll('currentColor', '#FFFFFF'), ICON_BOX_PX, canvas));
}

function IconsTab() {
  // `ALL_ICONS` is a choice in the list but no icon's own category, which is why the filter below
  // tests for it separately.
  const [category, setCategory] = useState(ALL_ICONS);

  // Each tile passes `currentTarget`, the button, to `addIconOf`. `target` could be a path within
  // the icon, where the search for an `svg` descendant would find nothing.
  return (
    <AssetScroller data-tour="preseteditor.shapes-icons" className="gap-3">
      <div role="group" aria-label="Icon categories" className="flex flex-wrap gap-1">
        {ICON_CATEGORIES.map((name) => (
          <button
            key={name}
            type="button"
            aria-pressed={name === category}
            onClick={() => setCategory(name)}
            className="h-6 rounded-full border px-2.5 text-caption text-secondary hover:bg-hover aria-pressed:border-transparent aria-pressed:bg-accent-soft aria-pressed:text-accent-text"
          >
            {name}
          </button>
        ))}
      </div>
      <div className="grid grid-cols-4 gap-2">
        {ICONS.filter((icon) => category === ALL_ICONS || icon.category === category).map(
          ({ name, glyph }) => (
            <AssetTile
              key={name}
              aria-label={name}
              data-tooltip={name}
              onClick={(event) => addIconOf(event.currentTarget)}
              className="aspect-square"
            >
              <Icon icon={glyph} size="lg" />
            </AssetTile>
          ),
        )}
      </div>
    </AssetScroller>
  );
}

function GraphicsTab() {
  // The same SVG text is used twice: as a data URL for the thumbnail and unchanged for the node.
  // Showing it in an `img` keeps ids and styles inside one graphic from affecting the rest of the
  // page.
  return (
    <AssetScroller data-tour="preseteditor.shapes-graphics" className="gap-3">
      <p className="text-caption text-secondary">
        Decorative elements like brush strokes, splatters, and torn paper effects.
      </p>
      <div className="grid grid-cols-2 gap-2">
        {GRAPHICS.map(({ name, svg }) => (
          <AssetTile
            key={name}
            onClick={() => addToDesign((canvas) => makeSvgNode(svg, GRAPHIC_BOX_PX, canvas))}
          >
            <img
              alt=""
              src={svgToDataUrl(svg)}
              draggable={false}
              className="h-18 w-full rounded-xs bg-screen/85 object-contain p-2"
            />
            {name}
          </AssetTile>
        ))}
      </div>
    </AssetScroller>
  );
}

export function ShapesPanel() {
  // Only the chosen tab is mounted, so leaving Icons discards its category and coming back starts
  // at All.
  const [tab, setTab] = useState('shapes');

  return (
    <>
      <div className="border-b p-3">
        <SegmentedControl
          fullWidth
          semantics="tabs"
          ariaLabel="Shape categories"
          dataTour="preseteditor.shapes-tabs"
          options={SHAPE_TABS}
          value={tab}
          onChange={setTab}
        />
      </div>
      {tab === 'shapes' && (
        <AssetScroller data-tour="preseteditor.shapes-basic">
          <ShapeTiles title="Basic Shapes" shapes={BASIC_SHAPES} />
          <ShapeTiles title="Rounded" shapes={ROUNDED_SHAPES} />
        </AssetScroller>
      )}
      {tab === 'icons' && <IconsTab />}
      {tab === 'graphics' && <GraphicsTab />}
    </>
  );
}
