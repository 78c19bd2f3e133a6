/*
 * Ties the search box, the choice of translation and the results together. The text in the box is
 * the single source of what is shown: `useVerseSearch` turns it into an answer, and `VerseResults`
 * browses by writing a new text back through `setSearchQuery`, which starts the same path again.
 */
import { BrowserTab } from '@/components/library/frame/BrowserTab';
import { DropdownSelect, LoadingState } from '@/components/ui';
import { useBibleTranslations } from '@/hooks/bible/useBibleTranslations';
import { useVerseSearch } from '@/hooks/bible/useVerseSearch';
import { useBrowserSearchQuery } from '@/hooks/library/useBrowserSearchQuery';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { translationOptions } from './translationOptions';
import { VerseResults } from './VerseResults';

/** The Bible tab: a reference or words in one box, or a way in by book, chapter and verse. */
export function VerseBrowser() {
  const { searchQuery, setSearchQuery } = useBrowserSearchQuery('bible');
  const { translations, house, select } = useBibleTranslations();
  // Read apart from `house`, which can be undefined; the selector then still has a code to show.
  const selectedVersion = useUnifiedStore((state) => state.bible.selectedVersion);
  const { answer, retry } = useVerseSearch(searchQuery);

  // While the answer is 'waiting', `VerseResults` is unmounted, so state inside it, such as an
  // open verse picker, is lost. An empty answer shows nothing below the search box.
  return (
    <BrowserTab
      title="Bible"
      search={{
        value: searchQuery,
        onChange: setSearchQuery,
        placeholder: 'John 3:16, or a few words',
        'aria-label': 'Search the Bible',
        'data-tour': 'mediabrowser.search-bible',
      }}
      actions={
        <DropdownSelect
          size="sm"
          ariaLabel="Translation"
          // One that is out of reach stays chosen, and is not listed.
          placeholder={selectedVersion}
          value={house?.code}
          options={translationOptions(translations)}
          disabled={translations.length === 0}
          onChange={select}
        />
      }
    >
      {answer === 'waiting' ? (
        <LoadingState label="Looking it up…" />
      ) : (
        answer && <VerseResults {...answer} goTo={setSearchQuery} retry={retry} />
      )}
    </BrowserTab>
  );
}
