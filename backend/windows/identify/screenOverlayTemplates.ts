/*
 * Builds the pages that the overlay windows display, each packed whole into a data URL. The
 * exported function picks a generator by look; the generator hands its styles and markup to a
 * shared page frame, and the result is percent-encoded. The pages carry no script, since their
 * content policy admits inline styles alone.
 */
import type { TestNumberMode } from '@shared/bridge/screens';

/** "card" fills a small window of its own, for a host whose windows cannot be seen through. */
export type OverlayLook = TestNumberMode | 'card';

/**
 * The look's styles come after the shared rules, so at equal specificity they win: a look that
 * sets a body background replaces the transparent one.
 */
function page(number: number, styles: string, body: string): string {
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>Display ${number}</title>
    <meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'"><style>
    html, body { height: 100%; margin: 0; overflow: hidden; background: transparent; pointer-events: none; }
    body { color: #fff; font: 800 16px/1 system-ui, sans-serif; text-align: center; }
    ${styles}
  </style><body>${body}</body></html>`;
}

/** For a live service: clear of the words in the middle, and legible over any picture without dimming it. */
function generateCornerNumbersHTML(number: number): string {
  // Pairs each row with each side, giving four inline styles from "top: 5vh; left: 5vw" to
  // "bottom: 5vh; right: 5vw".
  const corners = ['top', 'bottom'].flatMap((row) =>
    ['left', 'right'].map((side) => `${row}: 5vh; ${side}: 5vw`),
  );

  return page(
    number,
    `div {
      position: fixed; font-size: 18vh; color: rgb(255 255 255 / 0.42); animation: appear 0.45s ease-in;
      text-shadow: 0 0 28px rgb(0 0 0 / 0.55), 0 2px 6px rgb(0 0 0 / 0.45);
    }
    @keyframes appear { from { opacity: 0; } }`,
    corners.map((corner) => `<div style="${corner}">${number}</div>`).join(''),
  );
}

/**
 * Dims the whole display to 85% black, unlike the corner look.
 */
function generateLargeNumberHTML(number: number): string {
  return page(
    number,
    `body { display: grid; place-items: center; background: rgb(0 0 0 / 0.85); }
    div { font-size: 400px; text-shadow: 0 8px 40px rgb(0 0 0 / 0.6); animation: pulse 2s ease-in-out infinite; }
    p { position: fixed; inset: auto 0 100px; margin: 0; font-size: 48px; font-weight: 600; letter-spacing: 2px; opacity: 0.7; }
    @keyframes pulse { from, to { opacity: 0.9; } 50% { opacity: 1; scale: 1.05; } }`,
    `<div>${number}</div><p>DISPLAY ${number}</p>`,
  );
}

const BADGE_FILL = 'linear-gradient(135deg, rgb(79 70 229 / 0.95), rgb(147 51 234 / 0.95))';

/**
 * The line height equals the width, which makes the badge a 120px square with its number centred.
 * The caption sits inside the badge to hang 35px below it, so it must reset the font it would
 * inherit.
 */
function generateSubtleNumberHTML(number: number): string {
  return page(
    number,
    `div {
      position: fixed; top: 40px; right: 40px; width: 120px; border-radius: 20px; font-size: 64px; line-height: 120px;
      background: ${BADGE_FILL}; animation: appear 0.3s ease-out;
    }
    p {
      position: absolute; bottom: -35px; left: 50%; translate: -50%; margin: 0; padding: 6px 12px; border-radius: 14px;
      font: 600 14px/1 system-ui, sans-serif; white-space: nowrap; color: #1f2937; background: rgb(255 255 255 / 0.95);
    }
    @keyframes appear { from { opacity: 0; scale: 0.9; translate: 0 -10px; } }`,
    `<div>${number}<p>Display ${number}</p></div>`,
  );
}

/**
 * Sizes follow the window's height: in a card 150px high, 56vh makes the digit 84px. The black
 * behind the slightly translucent fill keeps the card opaque.
 */
function generateCardHTML(number: number): string {
  return page(
    number,
    `html { background: #000; }
    body { display: grid; place-content: center; background: ${BADGE_FILL}; }
    div { font-size: 56vh; }
    p { margin: 0; font-size: 10vh; font-weight: 600; }`,
    `<div>${number}</div><p>Display ${number}</p>`,
  );
}

/**
 * Typed as a full record, so a new look without a generator fails to compile.
 */
const TEMPLATES: Record<OverlayLook, (number: number) => string> = {
  corners: generateCornerNumbersHTML,
  large: generateLargeNumberHTML,
  subtle: generateSubtleNumberHTML,
  card: generateCardHTML,
};

/**
 * Encoding is needed because a bare "#", as in a colour, would start the URL's fragment and cut
 * the page short. The same number and look give the same string, which lets the pool skip a reload
 * by comparing URLs.
 */
export function overlayDataUrl(number: number, look: OverlayLook): string {
  return `data:text/html;charset=utf-8,${encodeURIComponent(TEMPLATES[look](number))}`;
}
