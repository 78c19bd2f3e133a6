/** Marks a card that should move without being scaled. */
const FLIP_TRANSLATE_ONLY = 'data-flip-translate-only';

interface Flip {
  scope: HTMLElement;
  /** The attribute whose value names each card. */
  attr: string;
  elements: Iterable<HTMLElement>;
  /** The cards' boxes before the change, by name. */
  firstRects: ReadonlyMap<string, DOMRect>;
  apply(): void;
  duration: number;
  easing: string;
}

const running = new WeakMap<HTMLElement, () => void>();

/** The transform that puts a card back where it was, or nothing when nobody would see it move. */
function invertedTransform(first: DOMRect, last: DOMRect, translateOnly: boolean): string | undefined {
  const stayedAbove = first.bottom <= 0 && last.bottom <= 0;
  const stayedBelow = first.top >= innerHeight && last.top >= innerHeight;
  if (stayedAbove || stayedBelow) return undefined;

  const x = first.left - last.left;
  const y = first.top - last.top;
  const scaleX = translateOnly || last.width === 0 ? 1 : first.width / last.width;
  const scaleY = translateOnly || last.height === 0 ? 1 : first.height / last.height;

  const moved = Math.abs(x) >= 0.5 || Math.abs(y) >= 0.5;
  const resized = Math.abs(scaleX - 1) > 0.01 || Math.abs(scaleY - 1) > 0.01;
  return moved || resized ? `translate(${x}px, ${y}px) scale(${scaleX}, ${scaleY})` : undefined;
}

function liftClipping(scope: HTMLElement): () => void {
  const restores = [...scope.querySelectorAll<HTMLElement>('[data-flip-container]')].map(({ style }) => {
    const { overflow, overflowX, overflowY } = style;
    style.overflow = 'visible';
    return () => Object.assign(style, { overflow, overflowX, overflowY });
  });

  return () => {
    for (const restore of restores) restore();
  };
}

/** Applies a change, and lets the cards glide from where they were to where it put them. */
export function runFlipAnimation({ scope, attr, elements, firstRects, apply, duration, easing }: Flip): void {
  running.get(scope)?.();

  const restoreClipping = liftClipping(scope);
  apply();

  // Every box is measured before the first card is touched, so that layout runs once.
  const moves = [...elements].flatMap((card) => {
    const first = firstRects.get(card.getAttribute(attr) ?? '');
    const transform =
      first && invertedTransform(first, card.getBoundingClientRect(), card.hasAttribute(FLIP_TRANSLATE_ONLY));
    return transform ? [{ card, transform }] : [];
  });
  if (moves.length === 0) {
    restoreClipping();
    return;
  }

  const animations = moves.map(({ card, transform }) =>
    card.animate(
      { transform: [transform, 'none'], transformOrigin: ['top left', 'top left'] },
      { duration, easing },
    ),
  );
  const timer = setTimeout(finish, duration + 50);
  running.set(scope, finish);

  function finish() {
    clearTimeout(timer);
    for (const animation of animations) animation.cancel();
    restoreClipping();
    running.delete(scope);
  }
}
