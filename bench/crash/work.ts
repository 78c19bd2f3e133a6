/*
 * Edits the libraries through the page of the running program and enters each change in the
 * ledger, under the names that `readStored` uses. Slides, songs, decks and presets go through
 * `lifeOf`, which writes a draft, then a final text, and then removes half of them. Photos are
 * imported once and removed as often. Each step is awaited before the next, so a rejection ends
 * that item's life where it stands.
 */
import { createHash, randomBytes, randomInt } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import type { LibraryKind } from '@shared/trash/trashTypes';
import sharp from 'sharp';
import type {} from '@/stores/unifiedStore';
import type { App } from '../../e2e/harness/App';
import { importMedia } from '../../e2e/support/liveService';
import { madeUpSong } from '../harness/songs';
import type { Ledger } from './Ledger';

export const DELETED = 'in Recently Deleted';

const PHOTO = { width: 160, height: 90, channels: 3 } as const;

/** Rejects when the program refuses or has gone. */
export type Work = (app: App, ledger: Ledger) => Promise<void>;

/**
 * Lives in the bench process and not in the program, so it goes on counting through every crash
 * and relaunch. All kinds share it, and works that run at the same time never get the same number.
 */
let serial = 0;

/**
 * Taken of a photo before its import and of the stored file afterwards, so the two agree only if
 * the import keeps every byte.
 */
export const digestOf = (path: string) => createHash('sha256').update(readFileSync(path)).digest('hex');

/**
 * Turns an answer of `success: false` into a rejection, so that a refused change is not taken for
 * a saved one.
 */
export async function succeeds(call: Promise<{ success: boolean }>): Promise<void> {
  const reply = await call;
  if (!reply.success) throw new Error(JSON.stringify(reply));
}

/**
 * Takes both moves in this order, and checks after each that the id is among those moved, as
 * `success` alone does not name it.
 */
async function deleteFromLibrary(page: Page, kind: LibraryKind, id: string): Promise<void> {
  for (const move of ['stage', 'graduate'] as const) {
    const reply = await page.evaluate(({ move, kind, id }) => window.trashAPI[move](kind, [id]), {
      move,
      kind,
      id,
    });
    if (!reply.success || !reply.ok.includes(id)) throw new Error(JSON.stringify(reply));
  }
}

/** Makes something, changes it, and half of the time deletes it again. */
async function lifeOf(
  ledger: Ledger,
  name: string,
  steps: { write(text: string): Promise<unknown>; remove(): Promise<unknown>; stateOnceRemoved?: string },
): Promise<void> {
  for (const text of [`${name}, a draft`, `${name}, final`]) {
    await ledger.change(name, text, () => steps.write(text));
  }
  // An undefined state means that no entry should be left at all, as with service slides and
  // presets. Songs, decks and photos should turn up as `DELETED`.
  if (randomInt(2) === 0) await ledger.change(name, steps.stateOnceRemoved, steps.remove);
}

function editService({ page }: App, ledger: Ledger): Promise<void> {
  const title = `Slide ${serial++}`;

  // Serves for writing and removing alike: the draft finds no slide and inserts one, the final
  // text updates it, and a call without content removes it. The title is what finds the slide
  // again.
  const saveSlide = (content?: string) =>
    page.evaluate(
      ({ title, content }) => {
        const { timeline } = __unifiedStore();
        const slide = [...timeline.slides.values()].find((slide) => slide.title === title);

        if (!slide) timeline.insertSlide({ id: '', kind: 'slide', presetId: '', title, content }, 0);
        else if (content) timeline.updateSlide(slide.id, { content });
        else timeline.removeSlide(slide.id);
        // Returned so that `page.evaluate` waits for the save, and the change is not finished
        // before it.
        return timeline.saveTempSlides();
      },
      { title, content },
    );

  return lifeOf(ledger, `service/${title}`, { write: saveSlide, remove: saveSlide });
}

function editSong({ page }: App, ledger: Ledger): Promise<void> {
  const song = madeUpSong(serial++);

  return lifeOf(ledger, `song/${song.id}`, {
    write: (title) =>
      succeeds(page.evaluate((song) => window.songLibraryAPI.upsert(song), { ...song, title })),
    remove: () => deleteFromLibrary(page, 'song', song.id),
    stateOnceRemoved: DELETED,
  });
}

function editDeck({ page }: App, ledger: Ledger): Promise<void> {
  const deck = { id: `deck-${serial++}`, content: 'Coffee at noon' };

  return lifeOf(ledger, `slide/${deck.id}`, {
    write: (title) =>
      succeeds(page.evaluate((deck) => window.slideLibraryAPI.upsert(deck), { ...deck, title })),
    remove: () => deleteFromLibrary(page, 'slide', deck.id),
    stateOnceRemoved: DELETED,
  });
}

function editPreset({ page }: App, ledger: Ledger): Promise<void> {
  const preset = { ...buildBuiltInPreset('song'), id: `design-${serial++}` };

  return lifeOf(ledger, `preset/${preset.id}`, {
    write: (name) =>
      succeeds(page.evaluate((preset) => window.appAPI.presets.save(preset), { ...preset, name })),
    // Deletes for good without passing through the trash, so `lifeOf` gets no state for
    // afterwards.
    remove: () => succeeds(page.evaluate((id) => window.appAPI.presets.permanentDelete(id), preset.id)),
  });
}

async function importPhoto({ page, home }: App, ledger: Ledger): Promise<void> {
  const fileName = `Photo ${serial++}.jpg`;
  const file = join(home.path, fileName);
  // Random pixels, 160 × 90 × 3 = 43,200 bytes of them, give each photo a digest of its own.
  await sharp(randomBytes(PHOTO.width * PHOTO.height * PHOTO.channels), { raw: PHOTO }).toFile(file);

  let id = '';
  await ledger.change(`media/${fileName}`, digestOf(file), async () => {
    // Keeps the second part of the answer, so `a/b/c` would give `b`. The deletion below needs it
    // as the id.
    [, id = ''] = (await importMedia(page, file)).split('/');
  });
  // From here on the library has to manage with its own copy.
  rmSync(file);

  if (randomInt(2) === 0)
    await ledger.change(`media/${fileName}`, DELETED, () => deleteFromLibrary(page, 'media', id));
}

/** One of each kind of work that ends in the libraries. */
export const WORK: Work[] = [editService, editSong, editDeck, editPreset, importPhoto];
