/** PowerPoint has a vertical tab, Keynote U+2028. */
const LINE_BREAK = /\r\n|[\r\v\f\u0085\u2028\u2029]/g;
/** No font has them, so they would show as boxes. A PDF leaves one where it parts a word. */
const WITHOUT_PICTURE = /(?![\t\n])\p{Cc}|[\uFFFE\uFFFF]/gu;
/** The bullets of Word's own symbol fonts. */
const SYMBOL_BULLET = /[\uF0A7\uF0B7]/g;

/** Text from another program as if it had been typed here, with line feeds between its lines. */
export function asTyped(text: string): string {
  return text.replace(LINE_BREAK, '\n').replace(WITHOUT_PICTURE, '').replace(SYMBOL_BULLET, '•');
}
