/*
 * Mounts the app's drawing components in a layer over the page and exposes them as a global that
 * tests call through `page.evaluate`. Both of its calls render into the same React root, so each
 * replaces what the other showed.
 */
import type { PresetNode } from '@shared/presets/node';
import { type ComponentProps, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { PresetView } from '@/components/drawing/PresetView';
import { FittedText } from '@/components/drawing/text/FittedText';

export type Drawing = ComponentProps<typeof PresetView> & { shownWidth: number };

const cover = document.body.appendChild(document.createElement('div'));
cover.id = 'canvas-probe';
cover.style.cssText =
  'position:fixed;inset:0;z-index:99999;display:flex;flex-wrap:wrap;align-content:start;gap:8px;background:#444';
const root = createRoot(cover);

/**
 * Holds the edited text in its own state and mirrors it in `data-stored-text`, where a test can
 * compare what was stored with what is drawn.
 */
function EditedNode({ node }: { node: PresetNode }) {
  const [text, setText] = useState(node.text ?? '');
  const [isSelected, setSelected] = useState(true);

  return (
    <div data-stored-text={text} style={{ position: 'relative', margin: 40 }}>
      <FittedText
        {...{ node, text, isSelected }}
        editable
        emphasisEditing
        onTextChange={(_id, edited) => setText(edited)}
        onEditEnd={() => setSelected(false)}
      />
    </div>
  );
}

/** The renderer by itself, laid over the running workspace, whose styles, fonts and media it uses. */
const probe = {
  edit: (node: PresetNode) => root.render(<EditedNode node={node} />),
  draw: (drawings: Drawing[]) =>
    root.render(
      drawings.map(({ shownWidth, ...drawing }) => (
        <div key={`${shownWidth}-${drawing.nodes?.[0]?.id}`} style={{ width: shownWidth }}>
          <PresetView emitNodeIds {...drawing} />
        </div>
      )),
    ),
};

declare global {
  var canvasProbe: typeof probe;
}

globalThis.canvasProbe = probe;
