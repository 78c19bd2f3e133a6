const CCLI_NUMBER = /^(?:ccli\s*(?:song\s*)?(?:(?:#|no\.?|number)\s*)?(?::\s*)?|#\s*)?(\d{1,8})$/i;
const TEMPLATE_NUMBERS = new Set(['1234', '12345', '123456', '1234567', '12345678']);
const TEMPLATE_AUTHOR = /^(?:author|artist|auther|auter)\s+name(?:\s+here)?$/i;

/** The number feeds the church's usage reports, so anything doubtful gives none. */
export function parseCcliNumber(value: string | number | null | undefined): string | undefined {
  const digits = CCLI_NUMBER.exec(String(value ?? '').trim())?.[1]?.replace(/^0+/, '');
  return digits && !TEMPLATE_NUMBERS.has(digits) ? digits : undefined;
}

/** The author, unless it is the text that a template carries until somebody fills it in. */
export function dropPlaceholderAuthor(value: string | null | undefined): string | undefined {
  const author = value?.trim();
  return author && !TEMPLATE_AUTHOR.test(author) ? author : undefined;
}
