/*
 * Makes seeded random edits at test computers and keeps account of which typed words must survive
 * them. `act` draws an action and returns a sentence about it, or 'nothing'; saved edits meet in
 * `saveEdited`, whether they come from the store or from a draft. New words come from `word`,
 * which puts them in `missed`; `forget` takes out those that someone saw and replaced. Words of
 * items that were staged or restored also go into `broughtBack`. Drafts live on between calls to
 * `act`, so an old copy may be saved after others have changed the item.
 */
import type { MediaFolderStore } from '@backend/services/media/mediaFolders/MediaFolderStore';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LocalItem } from '../store/LibraryStoreAccess';
import type { TestComputer } from './TestComputer';

export type Random = () => number;

/** The same numbers for the same seed. */
export function randomFrom(seed: number): Random {
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    // `>>> 0` turns the signed result of the bit operations into 0 to 2^32 - 1, so the quotient is
    // at least 0 and below 1. `pick` needs that bound to stay inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/**
 * An empty list gives undefined, yet still uses up a draw. With 3 entries, a draw of 0.7 gives
 * index 2.
 */
export function pick<Entry>(random: Random, entries: readonly Entry[]): Entry | undefined {
  return entries[Math.floor(random() * entries.length)];
}

interface Draft {
  id: string;
  item: LocalItem;
}

type Fields = Record<string, unknown>;
type Section = { id: string } & Fields;

const HYMNAL_SIZE = 6;
/** Of a deck so large that a slow line cannot carry many at once. */
const LONG_NOTES = 'a long sermon '.repeat(5000);

const KINDS: readonly LibraryBodyKind[] = ['song', 'song', 'slide', 'preset'];

/** Every word that anyone typed, as in "w17". */
export const wordsIn = (value: unknown): string[] => JSON.stringify(value).match(/\bw\d+\b/g) ?? [];

/**
 * The people at the computers. Each edit types a word that nobody else ever types, so that it can be looked for. A word
 * that someone changes or deletes who could see it is no longer missed.
 */
export class Operators {
  readonly missed = new Set<string>();
  /** Words of items that were deleted for a while. Their twins may have come from the cloud meanwhile. */
  readonly broughtBack = new Set<string>();
  /**
   * Keyed by computer and kind, as in "a:song", so a computer has at most one open editor per
   * kind.
   */
  private readonly drafts = new Map<string, Draft>();
  private wordCount = 0;
  private hymnal: string[][] | undefined;

  constructor(private readonly random: Random) {}

  /** What every computer had before it joined the church: the same words, under ids of its own. */
  async importHymnal(computer: TestComputer): Promise<void> {
    // Drawn up at the first import and reused by later ones: the computers must share these words,
    // or there would be no twins to match.
    this.hymnal ??= Array.from({ length: HYMNAL_SIZE }, () => [this.word(), this.word()]);

    // Songs 0 and 1 get ccli 1000, 2 and 3 get 1001, 4 and 5 get 1002, though their titles and
    // words differ.
    for (const [number, [title, words]] of this.hymnal.entries()) {
      const record = { id: this.newId(computer), title: `Title ${title}` };
      // Of each pair, one is the other's song in another arrangement.
      const ccli = String(1000 + Math.floor(number / 2));
      const lyrics = { id: this.id(), lines: [words] };
      const section = { id: this.id(), text: words, speakerNotes: LONG_NOTES };
      await computer.save('song', { ...record, ccli, slides: [lyrics] });
      await computer.save('slide', { ...record, id: this.newId(computer), slides: [section] });
    }
  }

  async act(computer: TestComputer): Promise<string> {
    if (this.random() < 0.1) return this.file(computer.folders);

    const kind = pick(this.random, KINDS) ?? 'song';
    // `isRunning` is read when the callback runs, as the computer may have stopped since the call.
    return computer.inTurn(kind, async () => (computer.isRunning ? this.change(computer, kind) : 'nothing'));
  }

  private async change(computer: TestComputer, kind: LibraryBodyKind): Promise<string> {
    const ids = computer.stores.of(kind).listLocalIds();
    const id = pick(this.random, ids);
    // One draw settles the action. With 10 items, below 0.02 creates, below 0.5 opens an editor or
    // saves the open one, below 0.85 edits, below 0.95 deletes, and the rest restores a song
    // whatever the kind. With a single item, creating takes everything below 0.2.
    const chance = this.random();

    // Few items, so that people get into each other's way.
    if (!id || chance < 0.2 / ids.length) return this.create(computer, kind);
    const hasDraft = this.drafts.has(`${computer.name}:${kind}`);
    if (chance < 0.5) return hasDraft ? this.saveDraft(computer, kind) : this.open(computer, kind, id);
    if (chance < 0.85) return this.edit(computer, kind, id);
    if (chance < 0.95) return this.delete(computer, kind, id);
    return this.restore(computer);
  }

  private word(): string {
    this.wordCount += 1;
    const word = `w${this.wordCount}`;
    this.missed.add(word);
    return word;
  }

  private newId({ name }: TestComputer): string {
    return `local-${name}-${this.id()}`;
  }

  /**
   * The word count may stand still between two calls, so the random part is what tells their ids
   * apart.
   */
  private id(): string {
    return `${this.wordCount}-${Math.floor(this.random() * 1e9)}`;
  }

  /** Tidies the media folders. */
  private file(store: MediaFolderStore): string {
    const folderId = pick(this.random, store.getState().folders)?.folderId;
    const chance = this.random();

    if (!folderId || chance < 0.4) store.createFolder(`Folder ${this.random()}`, folderId ?? null);
    else if (chance < 0.6) store.renameFolder(folderId, `Folder ${this.random()}`);
    else if (chance < 0.7) store.deleteFolder(folderId);
    else store.moveMedia([`m:${Math.floor(this.random() * 5)}`], folderId);
    return 'tidies the folders';
  }

  private async create(computer: TestComputer, kind: LibraryBodyKind): Promise<string> {
    const id = this.newId(computer);
    const title = `Title ${this.word()}`;
    if (kind === 'song') await computer.save(kind, { id, title, slides: [this.lyrics()] });
    if (kind === 'slide') await computer.save(kind, { id, title, slides: [this.section()] });
    if (kind === 'preset') await computer.save(kind, { id, title, nodes: [{ id: 'n', text: this.word() }] });
    return `creates ${kind} ${id}, up to w${this.wordCount}`;
  }

  private lyrics(): Section {
    return { id: this.id(), lines: [this.word()] };
  }

  private section(): Section {
    const text = this.word();
    // About three in ten are marked to stay here; otherwise the spread leaves the key out instead
    // of setting it to false.
    const isKept = this.random() < 0.3;
    const elements = [{ type: 'quote', text }];
    const id = this.id();
    return { id, text, metadata: { elements, ...(isKept && { keepOnThisComputer: true }) } };
  }

  private async edit(computer: TestComputer, kind: LibraryBodyKind, id: string): Promise<string> {
    const item = computer.stores.of(kind).readLocal(id);
    return item ? this.saveEdited(computer, kind, id, item) : 'nothing';
  }

  /** An editor stays open while others work on the same item. */
  private async open(computer: TestComputer, kind: LibraryBodyKind, id: string): Promise<string> {
    const item = computer.stores.of(kind).readLocal(id);
    if (item) this.drafts.set(`${computer.name}:${kind}`, { id, item: structuredClone(item) });
    return `opens ${kind} ${id}`;
  }

  private async saveDraft(computer: TestComputer, kind: LibraryBodyKind): Promise<string> {
    const draft = this.drafts.get(`${computer.name}:${kind}`);
    const stored = draft && computer.stores.of(kind).readLocal(draft.id);
    // The editor closes even if nothing is saved, which lets a later `act` open another. An item
    // that is gone by now is not written again.
    this.drafts.delete(`${computer.name}:${kind}`);
    if (!draft || !stored) return 'nothing';

    return `from before, ${await this.saveEdited(computer, kind, draft.id, draft.item)}`;
  }

  private async saveEdited(
    computer: TestComputer,
    kind: LibraryBodyKind,
    id: string,
    item: LocalItem,
  ): Promise<string> {
    // Whoever changes an item at this computer knows of the open editor.
    const key = `${computer.name}:${kind}`;
    if (this.drafts.get(key)?.id === id) this.drafts.delete(key);

    // What this person saw, which for a draft may be old. If the draft held w5 and someone has
    // since added w9, then w9 is not in this list, stays missed and must still be found at the
    // end.
    const before = wordsIn(item.data);
    const { content: _made, ...record } = structuredClone(item.data);
    if (kind === 'song') this.editSong(record);
    else if (kind === 'slide') this.editDeck(record);
    else record.nodes = [{ id: 'n', text: this.word() }];

    const title = this.random() < 0.2 ? `Title ${this.word()}` : item.title;
    const edited = { ...record, ...(kind === 'preset' && { name: title }), id, title };
    await computer.save(kind, edited);
    // Comes after the save, so a save that throws leaves the old words missed. Going from w3, w4
    // to w3, w9 forgets w4 alone.
    this.forget(before, wordsIn(edited));
    return `edits ${kind} ${id}: ${before} to ${wordsIn(edited)}`;
  }

  private editSong(song: Fields): void {
    // A song without versions gets a first entry to stand for the original, as `others` leaves out
    // index 0.
    const versions = Array.isArray(song.versions) ? song.versions : [{ id: 'original', name: 'Original' }];
    const others: Section[] = versions.slice(1);
    const chance = this.random();

    if (chance < 0.3) song.slides = [...(song.slides as Section[]), this.lyrics()];
    else if (chance < 0.5) song.slides = [this.lyrics()];
    else if (chance < 0.7 || others.length === 0) {
      others.push({ id: `v-${this.id()}`, name: `Version ${this.word()}`, slides: [this.lyrics()] });
    } else if (chance < 0.9) {
      const edited = pick(this.random, others);
      if (edited) edited.slides = [this.lyrics()];
    } else others.pop();

    // A song that had no versions and gained none stays without the field.
    if (others.length > 0 || song.versions) song.versions = [versions[0], ...others];
  }

  private editDeck(deck: Fields): void {
    const sections = deck.slides as Section[];
    const chance = this.random();

    // Appending and reversing lose no words. The last branch drops the sections that are not
    // `textOmitted`, and `saveEdited` then forgets their words.
    if (chance < 0.4) deck.slides = [...sections, this.section()];
    else if (chance < 0.6) deck.slides = sections.toReversed();
    // Words that this computer never had are nobody's to delete here.
    else deck.slides = [...sections.filter(({ textOmitted }) => textOmitted), this.section()];
  }

  private async delete(computer: TestComputer, kind: LibraryBodyKind, id: string): Promise<string> {
    if (kind !== 'preset' && this.random() < 0.3) {
      // Undo, or a restart, takes it back.
      this.noteBroughtBack(computer.stores.of(kind).readLocal(id));
      computer.trashOf(kind).stage([id]);
      if (this.random() < 0.5) computer.trashOf(kind).unstage([id]);
      return `stages ${kind} ${id}`;
    }

    const item = computer.stores.of(kind).readLocal(id);
    await computer.delete(kind, id);
    // Words of deleted songs and decks stay missed: they must still turn up among the records at
    // the end. A preset's words are let go.
    if (kind === 'preset') this.forget(wordsIn(item?.data), []);
    return `deletes ${kind} ${id}`;
  }

  private async restore(computer: TestComputer): Promise<string> {
    const entry = pick(this.random, computer.songs.trash.listDeleted());
    if (!entry) return 'nothing';

    computer.songs.trash.restore([entry.id]);
    this.noteBroughtBack(computer.songs.getById(entry.id));
    if (this.random() < 0.5) computer.engine.notifyLocalChange('song', entry.id);
    return `restores song ${entry.id}`;
  }

  private noteBroughtBack(item: unknown): void {
    for (const word of wordsIn(item)) this.broughtBack.add(word);
  }

  private forget(before: readonly string[], after: readonly string[]): void {
    for (const word of before) if (!after.includes(word)) this.missed.delete(word);
  }
}
