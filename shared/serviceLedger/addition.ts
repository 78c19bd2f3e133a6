import { z } from 'zod';

const text = z.string().min(1).optional();
const figure = z.number().optional();
const reference = { book: text, chapter: figure, verseStart: figure, verseEnd: figure };

/** A verse, or a run of verses, that was heard without being in the plan. It says which, never what they read. */
export const ledgerAdditionSchema = z.discriminatedUnion('kind', [
  z.object({
    id: z.string(),
    kind: z.literal('flat'),
    ...reference,
    confidence: figure,
    contextVerdict: text,
    source: text,
    slideKind: text,
    slideKey: text,
    slideId: text,
    version: text,
    translationSource: text,
    presetId: text,
  }),
  z.object({
    id: z.string(),
    kind: z.literal('group'),
    ...reference,
    memberCount: z.number(),
  }),
]);

export type LedgerAddition = z.infer<typeof ledgerAdditionSchema>;

export interface LedgerAdditionRow {
  id: string;
  payload: LedgerAddition;
  wallMs: number;
}
