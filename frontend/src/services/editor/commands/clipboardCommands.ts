import { toFractionY } from '@shared/presets/canvas';
import type { Point, PresetNode } from '@shared/presets/node';
import { asTyped } from '@shared/utils/asTyped';
import { currentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { notifyWarning } from '@/stores/notifications/notify';
import { measureTextNodeHeight } from '@/utils/drawing/text/measureText';
import { copiesOf, makeRoleTextNode, shiftBeside } from '@/utils/editor/document/newNodes';
import { centreOf, unionOf } from '@/utils/editor/geometry/frame';
import { addNodes, deleteNodes } from './nodeCommands';

/** Outlives the editor, so that nodes can be carried from one preset to another. */
let clipboard: readonly PresetNode[] = [];

export const hasClipboard = (): boolean => clipboard.length > 0;

function keep(nodes: readonly PresetNode[]): void {
  if (nodes.length === 0) return;

  clipboard = nodes;
  // What lies on the system clipboard wins a paste, and must not be older than these nodes.
  navigator.clipboard.writeText('').catch(() => {});
}

export function copyNodes(ids = useEditorStore.getState().selectedIds): void {
  keep(currentNodes().filter((node) => ids.includes(node.id)));
}

export function cutNodes(ids = useEditorStore.getState().selectedIds): void {
  keep(deleteNodes(ids));
}

/** What another program has copied. */
interface SystemClipboard {
  text: string;
  hasPicture: boolean;
}

interface PastedData extends Pick<DataTransfer, 'getData'> {
  files: Iterable<Pick<File, 'name'>>;
}

/** A file manager copies a file's name beside the file, and a word processor a picture beside its words. */
export function readPastedData(data: PastedData | null): SystemClipboard {
  const text = data?.getData('text/plain').trim() ?? '';
  const files = [...(data?.files ?? [])];
  const hasPicture = files.length > 0 && (text === '' || files.some((file) => file.name === text));

  return { text: hasPicture ? '' : text, hasPicture };
}

/** For a paste that no key began. A clipboard that may not be read counts as empty. */
export async function readSystemClipboard(): Promise<SystemClipboard> {
  const text = (await navigator.clipboard.readText().catch(() => '')).trim();
  const items = text ? [] : await navigator.clipboard.read().catch(() => []);

  return { text, hasPicture: items.some(({ types }) => types.some((type) => type.startsWith('image/'))) };
}

function textBoxOf(text: string): PresetNode {
  const { canvasSize } = useEditorStore.getState();
  const box = makeRoleTextNode('plain-text', canvasSize, asTyped(text));
  const height = toFractionY(measureTextNodeHeight(box, canvasSize), canvasSize);

  return { ...box, y: (1 - height) / 2, height };
}

/** Pastes the system clipboard's text as a text box, else the copied nodes. `at` is in canvas pixels. */
export function paste({ text, hasPicture }: SystemClipboard, at?: Point): void {
  if (hasPicture) {
    notifyWarning("A picture can't be pasted into a design", {
      id: 'preset-paste-picture',
      description: 'Open Backgrounds and press "Upload".',
    });
    return;
  }

  const nodes = text ? [textBoxOf(text)] : clipboard;
  const { canvasSize } = useEditorStore.getState();
  const centre = centreOf(unionOf(nodes));
  const shift = at
    ? { x: at.x / canvasSize.width - centre.x, y: at.y / canvasSize.height - centre.y }
    : shiftBeside(currentNodes(), nodes, canvasSize);

  addNodes(copiesOf(nodes, shift));
}
