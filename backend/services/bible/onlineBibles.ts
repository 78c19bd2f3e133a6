/*
 * Asks the cloud service for online Bibles, their text and their verse numbers, checking replies
 * against a schema. The reading functions go through `ask`, which throws the service's message
 * when a call fails. Usage reports bypass it and hand back the result, because their sender
 * decides by its status.
 */
import { getCloudSettings } from '@backend/services/cloud/cloudSettings';
import { askSmartFeatures } from '@backend/services/cloud/smartFeatures';
import { onlineChapterVersesSchema, onlineTextSchema, onlineVersionsSchema } from '@cloud/onlineBibles';
import { toFetchedAtIso } from '@shared/bible/fetchDate';
import type { OnlineBibleText, OnlineBibleVersion } from '@shared/bible/translation';
import { z } from 'zod';
import type { UsageRelay } from './FumsReporter';

async function ask<Reply>(
  path: `/bible/${string}`,
  request: object,
  schema: z.ZodType<Reply>,
): Promise<Reply> {
  const result = await askSmartFeatures(path, request, schema);
  if (!result.ok) throw new Error(result.message);
  return result.data;
}

/** None where there is no service. */
export async function listOnlineBibles(): Promise<OnlineBibleVersion[]> {
  if (!getCloudSettings().smartFeaturesUrl) return [];

  const { versions } = await ask('/bible/versions', {}, onlineVersionsSchema);
  // The service's `id` becomes `providerId`; the other fields pass through unchanged.
  return versions.map(({ id, ...version }) => ({ ...version, providerId: id }));
}

/** Text of another Bible than the one asked for, given in its place, is no answer. */
export async function fetchOnlineText(
  path: '/bible/verse' | '/bible/passage' | '/bible/search',
  request: { bibleId: string },
): Promise<OnlineBibleText> {
  const { bibleId, verses, fumsToken, fetchedAt } = await ask(path, request, onlineTextSchema);
  if (bibleId !== request.bibleId) throw new Error('The service answered with another translation');
  // A fetch date that cannot be converted gives way to the present moment.
  return { verses, fumsToken, fetchedAt: toFetchedAtIso(fetchedAt) ?? new Date().toISOString() };
}

export async function listOnlineVerseNumbers(request: { bibleId: string }): Promise<number[]> {
  return (await ask('/bible/chapter-verses', request, onlineChapterVersesSchema)).verseNumbers;
}

/**
 * The answer's content is of no interest, so any shape passes; only `ok` and `status` count for
 * the reporter.
 */
export const sendUsageReports: UsageRelay['send'] = (events) =>
  askSmartFeatures('/bible/fums', { events }, z.unknown());
