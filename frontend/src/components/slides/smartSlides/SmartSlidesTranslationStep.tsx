/*
 * Lists the slides that cite scripture and lets the user pick a Bible translation for each one.
 * Picks go into the smart slides store under the slide's id as they are made, and the dropdowns
 * read them back from there. One button then has the service use the picks, the other saves the
 * slides without that step; while either works, the controls are locked.
 */
import { useEffect } from 'react';
import { translationOptions } from '@/components/bible/translationOptions';
import { Button, DropdownSelect } from '@/components/ui';
import { useBibleTranslations } from '@/hooks/bible/useBibleTranslations';
import { refreshBibleCatalogIfStale } from '@/services/bible/bibleCatalogRefresh';
import { citesScripture } from '@/services/slides/smartSlides/scriptureCards';
import { saveDesignedSlides, takeChosenTranslations } from '@/services/slides/smartSlides/smartSlides';
import { chooseVerseTranslation, useSmartSlidesStore } from '@/stores/slides/smartSlidesStore';

export function SmartSlidesTranslationStep() {
  const { slides, translations: chosen, work } = useSmartSlidesStore();
  const { translations, house } = useBibleTranslations();
  // Translations without the right to commercial use are left out, so they can't be picked for a
  // slide.
  const options = translationOptions(
    translations.filter(({ capabilities }) => capabilities.canCommercialUse),
  );

  useEffect(() => {
    // Not awaited: the step draws at once with the translations the hook already has.
    void refreshBibleCatalogIfStale();
  }, []);

  // One row for each slide at most, made from the first element that cites scripture; slides
  // without one drop out through the empty array. The id is the slide's, not the element's, and
  // the pick is stored under it.
  const verses = slides.flatMap(({ id, elements }) => {
    const verse = elements.find(citesScripture);
    // The version named in the notes' design comes first, then the house translation. With neither
    // it stays undefined, and the dropdown shows its placeholder until the user picks.
    return verse ? [{ id, reference: verse.reference ?? '', version: verse.version ?? house?.code }] : [];
  });

  return (
    <>
      <div
        data-tour="mediabrowser.smart-slides-translations"
        className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-5"
      >
        <div>
          <h3 className="text-body font-semibold">We found these verses. Which Bible should we show?</h3>
          <p className="mt-1 text-control text-tertiary">
            The slide will show our Bible text in the translation you pick, so what's on screen matches what
            you preach.
          </p>
        </div>

        <ul className="divide-y rounded-lg border bg-surface-2">
          {verses.map(({ id, reference, version }) => (
            <li key={id} className="flex items-center justify-between gap-4 px-4 py-2.5">
              <span className="text-control font-medium">{reference}</span>
              <DropdownSelect
                size="sm"
                ariaLabel={`Translation for ${reference}`}
                placeholder={version ?? 'Select translation'}
                value={chosen[id] ?? version}
                options={options}
                disabled={work !== null}
                onChange={(code) => chooseVerseTranslation(id, code)}
              />
            </li>
          ))}
        </ul>
      </div>

      <div className="flex shrink-0 items-center justify-end gap-2 border-t bg-surface-2/60 px-5 py-3">
        <Button variant="ghost" disabled={work !== null} onClick={saveDesignedSlides}>
          Skip for now
        </Button>
        <Button loading={work !== null} onClick={takeChosenTranslations}>
          {work === 'filling' ? 'Filling verses…' : 'Use these'}
        </Button>
      </div>
    </>
  );
}
