const BEGINS_AT_RIGHT = /^\P{L}*[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}]/u;

/** Whether a text is read from the right, which its first letter tells. */
export const isRightToLeft = (text: string): boolean => BEGINS_AT_RIGHT.test(text);
