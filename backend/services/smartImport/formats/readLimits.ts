// A few kilobytes of a damaged or hostile file can stand for gigabytes, and running out of memory would end the
// program in front of a congregation. Each bound is far beyond any real presentation; an item over one is skipped.

export const MAX_DOCUMENT_BYTES = 64 * 1024 ** 2;
export const MAX_PROTOBUF_FIELDS = 500_000;
/** Tags and attributes together. */
export const MAX_XML_MARKS = 500_000;
export const MAX_RTF_DEPTH = 1000;

const MAX_ITEM_CHARACTERS = 2_000_000;

/** For formats in which a slide is stored once and shown any number of times. Call the result for each showing. */
export function createRepeatGuard(): (lines: readonly string[]) => void {
  let characters = 0;

  return (lines) => {
    for (const line of lines) characters += line.length;
    if (characters > MAX_ITEM_CHARACTERS) throw new Error('The item holds more text than any presentation');
  };
}
