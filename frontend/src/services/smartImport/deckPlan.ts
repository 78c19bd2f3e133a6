import type { ImportedSong } from '@shared/import/importedSong';
import { normalizeWords } from '@shared/import/normalizeText';
import type { PlainTextSlideData } from '@shared/slides/deck';
import { IMPORT_TAG_PREFIX } from '@shared/song/provenance';
import { deckTextsOf, isDeckEditedSinceImport, toDeck } from './deckFromImport';
import { Lyrics } from './Lyrics';
import { importTagOf } from './songFromImport';
import type { Decision } from './songPlan';
import { comparableTitle, TitleIndex } from './TitleIndex';

const SAME_DECK_SIMILARITY = 0.5;

interface ImportedDeck {
  deck: PlainTextSlideData;
  words: string;
}

const wordsOf = (item: ImportedSong) => normalizeWords(deckTextsOf(item).join(' '));

/** To the letter, since a refresh also brings changed line breaks and punctuation. */
function isUnchanged(item: ImportedSong, { title, slides = [] }: PlainTextSlideData): boolean {
  const isScripture = item.classification === 'verse';
  const texts = deckTextsOf(item);

  return (
    title === item.title &&
    slides.length === texts.length &&
    slides.every(
      ({ text, metadata }, index) =>
        text === texts[index] && Boolean(metadata?.keepOnThisComputer) === isScripture,
    )
  );
}

/** Decides, item by item, what one import does with each deck. Only decks that were imported are ever matched. */
export class DeckPlanner {
  private readonly library = new TitleIndex<ImportedDeck>();
  private readonly seen = new TitleIndex<string>();
  private readonly claimed = new Set<ImportedDeck>();
  private readonly incomingWords: Set<string>;

  constructor(decks: readonly PlainTextSlideData[], items: readonly ImportedSong[]) {
    this.incomingWords = new Set(items.map(wordsOf));

    for (const deck of items.length > 0 ? decks : []) {
      if (deck.metadata?.tags?.some((tag) => tag.startsWith(IMPORT_TAG_PREFIX))) {
        this.library.add(deck.title, { deck, words: normalizeWords(deck.content ?? '') });
      }
    }
  }

  /** A like title alone makes no duplicate: every week's notices are called "Announcements". */
  decide(item: ImportedSong): Decision<PlainTextSlideData> {
    const words = wordsOf(item);
    if (this.seen.matching(item.title).includes(words)) return { outcome: 'already-have' };
    this.seen.add(item.title, words);

    const isSameTitle = ({ deck }: ImportedDeck) =>
      comparableTitle(deck.title) === comparableTitle(item.title);
    const isAlike = (entry: ImportedDeck) =>
      new Lyrics([entry.words]).similarityTo(new Lyrics([words])) >= SAME_DECK_SIMILARITY;
    const isFromSameProgram = ({ deck }: ImportedDeck) => deck.metadata?.tags?.includes(importTagOf(item));
    const isEarlierVersion = (entry: ImportedDeck) =>
      isFromSameProgram(entry) &&
      !this.incomingWords.has(entry.words) &&
      !isDeckEditedSinceImport(entry.deck) &&
      (isSameTitle(entry) || isAlike(entry));

    const namesakes = this.library.matching(item.title).filter((entry) => !this.claimed.has(entry));
    const fingerprint = namesakes.length > 0 && toDeck(item, { id: '' }).metadata?.importFingerprint;
    // An edited deck stands for what it was made of. This week's notices, which repeat much of last week's, come beside it.
    const match =
      namesakes.find((entry) => entry.words === words) ??
      namesakes.find(({ deck }) => deck.metadata?.importFingerprint === fingerprint) ??
      namesakes.find(isEarlierVersion);
    if (!match) return { outcome: 'new' };

    this.claimed.add(match);
    return !isFromSameProgram(match) || isDeckEditedSinceImport(match.deck) || isUnchanged(item, match.deck)
      ? { outcome: 'already-have' }
      : { outcome: 'refresh', existing: match.deck, isCorrection: isAlike(match) };
  }
}
