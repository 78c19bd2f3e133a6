/*
 * Moves the words by dragging or by arrow keys and hands the draft the final place. A press only
 * notes where it began; once the pointer is 4 px away, each animation frame works out a snapped
 * place and shifts the elements by CSS translate. A release commits the last snap, while Escape or
 * a cancelled pointer puts the elements back and leaves the draft alone. The drag lives in a ref,
 * so following the pointer renders only when the guides change.
 */
import type { Box, Point } from '@shared/presets/node';
import {
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent as ReactPointerEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { markKeyEventHandled } from '@/utils/keyboard';
import { POST_SIZES } from '@/utils/sundayPosts/picture/postPicture';
import { snapWordsAt, type WordsGuide, type WordsSnap } from '@/utils/sundayPosts/picture/snapWords';
import type { WordsGeometry } from '@/utils/sundayPosts/picture/wordsGeometry';
import { placedWordsBox, storedCentre, wordsBoxOf } from '@/utils/sundayPosts/picture/wordsPlace';
import type { PostEditDraft } from './usePostEditDraft';

const DRAG_STARTS_AFTER_PX = 4;
/**
 * Fractions of the picture's width or height: an arrow moves the words by 1 %, with Shift by 5 %.
 */
const KEY_STEP = 0.01;
const LARGE_KEY_STEP = 0.05;
/**
 * A smaller difference counts as no move, so a key press that gets nowhere adds nothing to undo.
 */
const SAME_PLACE = 1e-6;
const ARROWS: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
/** These stay where they are when the words move. */
const STILL_NODES = ['-background', '-shade', '-logo'];

interface WordsDragInput {
  geometry: WordsGeometry;
  /** Where the words were dragged to before. */
  wordsAt: Point | undefined;
  isMagnetic: boolean;
  isEnabled: boolean;
  draft: Pick<PostEditDraft, 'startWordsDrag' | 'endWordsDrag' | 'setWordsAt' | 'pickSpot'>;
  /** The picture on the screen. */
  layerRef: RefObject<HTMLElement | null>;
  overlayRef: RefObject<HTMLElement | null>;
  wordsNodeId: string;
}

interface Drag {
  /**
   * Moves and releases of other pointers are ignored during the drag.
   */
  pointerId: number;
  /**
   * Start and last are in client pixels, unlike the place in moving, which is a fraction of the
   * picture.
   */
  start: Point;
  last: Point;
  /** Set once the pointer has moved far enough. */
  moving: { stage: DOMRect; box: Box; at: Point; elements: HTMLElement[]; snap: WordsSnap } | null;
  /**
   * Zero when no frame is asked for, so at most one is waiting.
   */
  frame: number;
}

/**
 * Equal for guides that look the same, which lets follow keep the old array and spare a render.
 */
const guidesKey = (guides: readonly WordsGuide[]) => guides.map(({ line, at }) => line + at).join();

/**
 * Moves the words with the pointer or the arrow keys. While they are dragged only their elements on the screen move; the
 * draft hears of it once, at the release.
 */
export function useWordsDrag(input: WordsDragInput) {
  const [isDragging, setDragging] = useState(false);
  const [guides, setGuides] = useState<readonly WordsGuide[]>([]);
  const drag = useRef<Drag | null>(null);
  const swallowsClick = useRef(false);

  // Takes a shift in the picture's own pixels. The overlay is shifted in screen pixels: with a
  // stage half as wide as the picture, an x of 100 moves it by 50. A shift of zero clears the
  // style.
  function offset(elements: readonly HTMLElement[], { x, y }: Point) {
    const { overlayRef, geometry } = input;
    for (const element of elements) element.style.translate = x || y ? `${x}px ${y}px` : '';

    const stage = drag.current?.moving?.stage;
    const scale = stage ? stage.width / POST_SIZES[geometry.size].width : 0;
    if (overlayRef.current)
      overlayRef.current.style.translate = x || y ? `${x * scale}px ${y * scale}px` : '';
  }

  // Measures everything once, when the drag really starts. Later frames reckon from these values,
  // so rounding does not add up. Without a layer it gives null, and the next frame tries again.
  function begin(current: Drag): NonNullable<Drag['moving']> | null {
    const { layerRef, geometry, wordsAt, wordsNodeId } = input;
    const layer = layerRef.current;
    if (!layer) return null;

    // An id of 'post-words' gives 'post-', which finds all nodes of that post; those that end like
    // one of STILL_NODES are then left out.
    const prefix = wordsNodeId.replace(/words$/, '');
    const elements = [
      ...layer.querySelectorAll<HTMLElement>(`[data-node-id^="${CSS.escape(prefix)}"]`),
    ].filter(({ dataset }) => !STILL_NODES.some((suffix) => dataset.nodeId?.endsWith(suffix)));
    const box = wordsBoxOf(geometry, wordsAt);
    const at = storedCentre(geometry, box);
    window.getSelection()?.removeAllRanges();
    try {
      layer.setPointerCapture(current.pointerId);
    } catch {
      // The drag works without it, as long as the pointer stays in the window.
    }
    setDragging(true);
    return { stage: layer.getBoundingClientRect(), box, at, elements, snap: { at, guides: [], spot: null } };
  }

  const follow = useEffectEvent(() => {
    const current = drag.current;
    if (!current) return;
    // Freed before anything can return, or later moves would never get a frame again.
    current.frame = 0;
    current.moving ??= begin(current);
    if (!current.moving) return;

    const { stage, at, box, elements } = current.moving;
    // On a stage 500 px wide, 50 px to the right take a centre of 0.5 to 0.6. A stage without
    // width or height leaves that direction alone.
    const pointerAt = {
      x: at.x + (stage.width ? (current.last.x - current.start.x) / stage.width : 0),
      y: at.y + (stage.height ? (current.last.y - current.start.y) / stage.height : 0),
    };
    const snap = snapWordsAt(input.geometry, pointerAt, input.isMagnetic);
    const placed = placedWordsBox(input.geometry, snap.at);
    current.moving.snap = snap;
    offset(elements, { x: placed.x - box.x, y: placed.y - box.y });
    setGuides((shown) => (guidesKey(shown) === guidesKey(snap.guides) ? shown : snap.guides));
  });

  // Ends a press that never became a drag as well, and then only forgets it.
  const end = useEffectEvent((isCommitted: boolean) => {
    const current = drag.current;
    if (!current) return;
    cancelAnimationFrame(current.frame);

    const { moving } = current;
    if (moving) {
      swallowsClick.current = isCommitted;
      // In one go, so that the words never jump back to where they were.
      flushSync(() => {
        setDragging(false);
        setGuides([]);
        if (isCommitted) commit(moving.snap);
      });
      // After the flush, when the committed place is already rendered: the shift would otherwise
      // be added to it.
      offset(moving.elements, { x: 0, y: 0 });
    }
    drag.current = null;
  });

  // The two gesture calls bracket the change in the history. A snap that hit a spot stores the
  // spot, any other the point itself.
  function commit({ spot, at }: Pick<WordsSnap, 'spot' | 'at'>) {
    const { draft } = input;
    draft.startWordsDrag();
    if (spot) draft.pickSpot(spot);
    else draft.setWordsAt(at);
    draft.endWordsDrag();
  }

  const onPointerMove = useEffectEvent((event: PointerEvent) => {
    const current = drag.current;
    if (!current || event.pointerId !== current.pointerId) return;

    current.last = { x: event.clientX, y: event.clientY };
    const distance = Math.hypot(current.last.x - current.start.x, current.last.y - current.start.y);
    // Moving 3 px right and 3 px down makes about 4.2 and starts the drag. Once started, it goes
    // on even when the pointer comes back near its start.
    if ((current.moving || distance >= DRAG_STARTS_AFTER_PX) && !current.frame)
      current.frame = requestAnimationFrame(() => follow());
  });

  const onPointerUp = useEffectEvent((event: PointerEvent) => {
    if (event.pointerId !== drag.current?.pointerId) return;
    // What the last frame has not shown yet counts too.
    if (drag.current.frame) {
      cancelAnimationFrame(drag.current.frame);
      // Run at once, so a quick flick can begin its drag and be committed within this one event.
      follow();
    }
    // A pointercancel comes through here too and ends the drag without a commit.
    end(event.type === 'pointerup');
  });

  const onKeyDown = useEffectEvent((event: globalThis.KeyboardEvent) => {
    // Escape is left to others unless words are on the move.
    if (event.key !== 'Escape' || !drag.current?.moving) return;
    event.preventDefault();
    markKeyEventHandled(event);
    end(false);
  });

  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener('pointermove', onPointerMove, { signal });
    window.addEventListener('pointerup', onPointerUp, { signal });
    window.addEventListener('pointercancel', onPointerUp, { signal });
    // Capturing on the window lets a drag take Escape before handlers further down see it.
    window.addEventListener('keydown', onKeyDown, { signal, capture: true });
    return () => {
      listeners.abort();
      // A frame still waiting would otherwise run follow after the unmount.
      cancelAnimationFrame(drag.current?.frame ?? 0);
    };
  }, []);

  function press(event: ReactPointerEvent) {
    // A drag can end without a click, and the flag it left would swallow the next real one.
    swallowsClick.current = false;
    // A second finger or button cannot replace a drag that is going on.
    if (event.button !== 0 || !input.isEnabled || drag.current) return;

    event.preventDefault();
    const point = { x: event.clientX, y: event.clientY };
    drag.current = { pointerId: event.pointerId, start: point, last: point, moving: null, frame: 0 };
  }

  return {
    isDragging,
    guides,
    onLayerPointerDown(event: ReactPointerEvent) {
      const { target } = event;
      const node =
        target instanceof Element && target.closest(`[data-node-id="${CSS.escape(input.wordsNodeId)}"]`);
      // While the words are being typed in, a press there has to place the caret.
      if (node && !node.querySelector('[contenteditable]')) press(event);
    },
    /** The click that ends a drag must not start the typing. */
    onLayerClickCapture(event: MouseEvent) {
      if (!swallowsClick.current) return;
      swallowsClick.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
    gripProps: {
      role: 'button',
      tabIndex: 0,
      'aria-label': 'Move the words',
      'aria-keyshortcuts': Object.keys(ARROWS).join(' '),
      'data-tooltip': 'Drag to move. The arrow keys move the words too.',
      'data-owns-arrows': true,
      onPointerDown: press,
      onKeyDown(event: KeyboardEvent) {
        const arrow = ARROWS[event.key];
        if (!arrow || !input.isEnabled) return;
        event.preventDefault();

        const { geometry, wordsAt } = input;
        const step = event.shiftKey ? LARGE_KEY_STEP : KEY_STEP;
        // Starts from where the words really stand, also when they were never dragged and wordsAt
        // is undefined.
        const from = storedCentre(geometry, wordsBoxOf(geometry, wordsAt));
        const to = { x: from.x + arrow[0] * step, y: from.y + arrow[1] * step };
        // Without the magnet, which could pull so small a step back to where it began.
        const { at } = snapWordsAt(geometry, to, false);
        const hasMoved = Math.abs(at.x - from.x) >= SAME_PLACE || Math.abs(at.y - from.y) >= SAME_PLACE;
        if (hasMoved) commit({ at, spot: null });
      },
    },
  };
}

export type WordsDrag = ReturnType<typeof useWordsDrag>;
