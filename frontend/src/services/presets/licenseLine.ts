import { withLicenseNumber } from '@shared/presets/content/songCopyright';
import type { SlideV3 } from '@shared/timeline/slide';
import { deferWhileLive } from '@/services/live/deferWhileLive';
import { churchCcliLicenseNumber, useAccountStore } from '@/stores/account/accountStore';
import { slicePatcher } from '@/stores/slicePatcher';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { putSlides } from '@/utils/timeline/edits';

function relicense(slide: SlideV3, licenseNumber: string): SlideV3 | undefined {
  if (slide.kind !== 'songTitle' || !slide.payload) return undefined;

  const fields = slide.payload.fields.map((field) =>
    field.role === 'song-copyright'
      ? { ...field, text: withLicenseNumber(field.text, licenseNumber) }
      : field,
  );
  const isSame = fields.every(({ text }, index) => text === slide.payload?.fields[index]?.text);
  // Undefined keeps an unchanged slide out of the update. For a changed one mergedData is emptied,
  // so that nothing held there for the old text stays with the new.
  return isSame ? undefined : { ...slide, payload: { ...slide.payload, fields }, mergedData: undefined };
}

function relicenseTitles(): void {
  const licenseNumber = churchCcliLicenseNumber();
  const { slides } = useUnifiedStore.getState().timeline;
  if (!licenseNumber) return;

  const changed = [...slides.values()].flatMap((slide) => relicense(slide, licenseNumber) ?? []);
  if (changed.length === 0) return;

  // The edit goes into a copy, so the map that is in the store is not altered behind its
  // subscribers.
  const next = new Map(slides);
  putSlides({ slides: next }, changed);
  slicePatcher(useUnifiedStore.setState, 'timeline')({ slides: next });
}

/** Keeps the permission line of the songs in the service in step with the church that is signed in. Never during a show. */
export function keepLicenseLine(): () => void {
  let stopWaiting = () => {};
  function relicenseWhenFree(): void {
    // Drops the pass that still waits, so that several changes during one show end in a single
    // pass.
    stopWaiting();
    stopWaiting = deferWhileLive(relicenseTitles);
  }

  const subscriptions = [
    useAccountStore.subscribe((now, before) => {
      // Signing out counts as a change too, but without a number the pass ends early and the lines
      // stay as they are.
      if (now.currentTeam?.ccliLicenseNumber !== before.currentTeam?.ccliLicenseNumber) relicenseWhenFree();
    }),
    useUnifiedStore.subscribe((state) => state.init.status, relicenseWhenFree),
  ];
  relicenseWhenFree();

  return () => {
    stopWaiting();
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
