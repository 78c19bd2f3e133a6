import type { StoredContentPayload } from '@shared/timeline/payload';
import type { VerseRecord } from './bibleTextService';

/** The text of a passage on one slide. */
export function joinVerseTexts(verses: readonly VerseRecord[]): string {
  return verses
    .map(({ text }) => text.trim())
    .filter(Boolean)
    .join(' ');
}

/** A slide's stored words with new text in them. Its address and the rest stay. */
export function withVerseText(
  payload: StoredContentPayload | undefined,
  text: string,
  fumsToken: string | undefined,
): StoredContentPayload | undefined {
  return (
    payload && {
      ...payload,
      fields: payload.fields.map((field) =>
        field.role === 'verse' || field.role === 'passage-text' ? { ...field, text } : field,
      ),
      ...(fumsToken && { fumsToken }),
    }
  );
}
