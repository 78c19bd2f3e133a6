/*
 * Draws the answer to a Bible search, with one screen for each kind of result: books, chapters, a
 * passage, verses found by words, nothing, or a failure. Nearly every way onward, be it a crumb, a
 * book, a chapter, a verse or a suggestion, calls `goTo` with a text that is searched in turn, so
 * this component holds no place of its own.
 */
import { formatReference } from '@shared/bible/passage';
import { countOf } from '@shared/utils/countOf';
import { BookOpen, Search, SearchX } from 'lucide-react';
import { memo } from 'react';
import { DraggableBrowserCard } from '@/components/library/cards/DraggableBrowserCard';
import { DimmingList } from '@/components/library/frame/DimmingList';
import { type Crumb, PathBar } from '@/components/library/frame/PathBar';
import { Button, EmptyState, ErrorState, IconButton } from '@/components/ui';
import { passageCardItems, verseCardItem } from '@/services/bible/verseCardItems';
import { type VerseSearchResult, WORD_SEARCH_LIMIT } from '@/services/bible/verseSearch';
import type { BrowserCardItem } from '@/services/library/cardItems';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { BookList } from './BookList';
import { NumberGrid } from './NumberGrid';
import { VersePicker } from './VersePicker';

const PATH_LABEL = 'Place in the Bible';

interface VerseResultsProps {
  /** The text that `result` answers. */
  query: string;
  /**
   * Its `kind` decides which other fields exist, so they are read inside the matching case.
   */
  result: VerseSearchResult;
  /** Browsing writes to the search box, so that it always says what is shown. */
  goTo(query: string): void;
  /**
   * Used by the 'failed' screen alone.
   */
  retry(): void;
}

/**
 * Memoized so that typing in the search box doesn't redraw the list while the answer is still the
 * same. This works only as long as the caller passes stable `goTo` and `retry` functions.
 */
export const VerseResults = memo(function VerseResults({ query, result, goTo, retry }: VerseResultsProps) {
  // The target is both the text to search for and the React key, so the crumbs of one path need
  // different targets.
  const crumb = (name: string, target: string): Crumb => ({ key: target, name, open: () => goTo(target) });
  const books = crumb('Books', '');

  const cards = (items: BrowserCardItem[]) => (
    <DimmingList
      ariaLabel="Verses"
      items={items}
      resetKey={query}
      renderItem={(item) => <DraggableBrowserCard item={item} />}
    />
  );

  // The text is label, key and next query at once, so a suggestion must be something that the
  // search can answer as it stands.
  const suggestion = (text: string) => (
    <Button key={text} size="sm" variant="secondary" icon={BookOpen} onClick={() => goTo(text)}>
      {text}
    </Button>
  );

  switch (result.kind) {
    case 'books':
      return <BookList onPick={({ name }) => goTo(name)} />;

    case 'chapters': {
      // The grid below counts from 1: a book with 3 chapters gives 1, 2, 3. The search button puts
      // the name in quotes to look for the word, as the bare name is what leads to the book.
      const { name, chapters } = result.book;
      return (
        <>
          <PathBar label={PATH_LABEL} crumbs={[books, crumb(name, name)]}>
            <IconButton
              icon={Search}
              size="sm"
              label={`Search for the word “${name}”`}
              onClick={() => goTo(`"${name}"`)}
            />
          </PathBar>
          <div className="min-h-0 flex-1 overflow-y-auto pt-1 pr-0.5 pb-3 pl-3 [scrollbar-gutter:stable]">
            <NumberGrid
              noun="Chapter"
              numbers={Array.from({ length: chapters }, (_, index) => index + 1)}
              onPick={(chapter) => goTo(formatReference({ book: name, chapter }))}
            />
          </div>
        </>
      );
    }

    case 'passage': {
      const { book, chapter, verseStart } = result.address;
      // The path grows with the address: books, book, chapter. Each crumb's target drops whatever
      // comes after it.
      const crumbs = [books, crumb(book, book), crumb(String(chapter), formatReference({ book, chapter }))];
      if (verseStart) {
        // Keeps what follows the first colon: "John 3:16" becomes "16". The match is lazy, so a
        // second colon, as in a range across chapters, survives.
        const verses = formatReference(result.address).replace(/^.*?:/, '');
        // Has no `open`, since it names the place that is already shown.
        crumbs.push({ key: 'verse', name: verses });
      }

      return (
        <>
          <PathBar label={PATH_LABEL} crumbs={crumbs}>
            <VersePicker address={result.address} onPick={goTo} />
          </PathBar>
          {result.leftOut && (
            <p className="flex shrink-0 items-center gap-2 px-3 pb-2 text-caption text-secondary">
              Left out: {suggestion(result.leftOut)}
            </p>
          )}
          {cards(passageCardItems([result.address], result.verses))}
        </>
      );
    }

    case 'words': {
      const { length } = result.verses;
      // A full result may have been cut off at the limit, so its length is no total and the text
      // says "First" instead of giving a count.
      const found = length < WORD_SEARCH_LIMIT ? countOf(length, 'verse') : `First ${length} verses`;

      return (
        <>
          <PathBar label={PATH_LABEL} crumbs={[books, { key: 'found', name: found }]} />
          {result.suggestions.length > 0 && (
            <div className="flex shrink-0 flex-wrap gap-1.5 px-3 pb-2">
              {result.suggestions.map(suggestion)}
            </div>
          )}
          {cards(result.verses.map(verseCardItem))}
        </>
      );
    }

    case 'nothing': {
      const { title, description, suggestions } = result;
      return (
        <EmptyState
          icon={SearchX}
          {...{ title, description }}
          action={suggestions.length > 0 && suggestions.map(suggestion)}
        />
      );
    }

    // The settings button reads the store at the moment of the click, so this component doesn't
    // subscribe to it.
    case 'failed':
      return (
        <ErrorState
          title="Couldn't read the Bible"
          description={result.description}
          onRetry={retry}
          action={
            <Button
              size="sm"
              variant="ghost"
              onClick={() => useUnifiedStore.getState().modals.openSettings('bibles')}
            >
              Open Settings ▸ Bibles
            </Button>
          }
        />
      );
  }
});
