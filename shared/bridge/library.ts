/*
 * Makes two sets of library calls from one template, for songs and for slides, which differ in
 * channel prefix, wording and types. An item's fields beyond id and title pass unchecked.
 */
import { z } from 'zod';
import type { PlainTextSlideData } from '../slides/deck';
import type { SongData } from '../song/song';
import { isRecord } from '../utils/isRecord';
import { invoke, type Result } from './contract';

/**
 * An empty id is refused, but an empty title passes.
 */
function isValidRecord(value: unknown): boolean {
  return (
    isRecord(value) && typeof value.id === 'string' && value.id !== '' && typeof value.title === 'string'
  );
}

/** The song and the slide library have the same five channels. */
function libraryChannels<Item, Listing>(noun: 'song' | 'slide') {
  const item = z.custom<Item>(isValidRecord, `Invalid ${noun}: id and title are required`);

  // One bad entry refuses the whole list: 2 bad songs among 5 give "Invalid payload: 2 of 5 songs
  // missing id or title". An empty list passes.
  const items = z
    .custom<Item[]>(Array.isArray, `Invalid payload: expected an array of ${noun}s`)
    .superRefine((list, context) => {
      const invalid = list.filter((entry) => !isValidRecord(entry)).length;
      if (invalid > 0)
        context.addIssue(`Invalid payload: ${invalid} of ${list.length} ${noun}s missing id or title`);
    });

  const id = z.custom<string>((value) => typeof value === 'string' && value !== '', 'Invalid id');

  return {
    getAll: invoke(`${noun}-library:get-all`).returns<Result<Listing>>(),
    upsert: invoke(`${noun}-library:upsert`, item).returns<Result>(),
    bulkUpsert: invoke(`${noun}-library:bulk-upsert`, items).returns<Result<{ count: number }>>(),
    remove: invoke(`${noun}-library:remove`, id).returns<Result<{ deleted: boolean }>>(),
    clearAll: invoke(`${noun}-library:clear-all`).returns<Result>(),
  };
}

/**
 * `Listing` is left `unknown` so that one type fits both libraries, whose `getAll` replies name
 * their lists differently.
 */
export type LibraryChannels<Item> = ReturnType<typeof libraryChannels<Item, unknown>>;

export const songLibraryChannels = libraryChannels<SongData, { songs: SongData[] }>('song');
export const slideLibraryChannels = libraryChannels<PlainTextSlideData, { slides: PlainTextSlideData[] }>(
  'slide',
);
