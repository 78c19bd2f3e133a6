/**
 * Builds a bracketed credit from whichever parts are set, without a stray comma.
 */
export interface VerseCredit {
  reference?: string;
  translation?: string;
}

/** "(John 3:16, NIV)" */
export function verseCreditText({ reference, translation }: VerseCredit): string {
  return `(${[reference, translation].filter(Boolean).join(', ')})`;
}
