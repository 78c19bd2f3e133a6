/*
 * Makes a font family drawable through the document's font set, either from the fonts shipped with
 * the page or from a web stylesheet. Each wait has a time limit, so a load that hangs still ends.
 * The shipped path mostly answers with a boolean, while the web path reports failure by rejecting,
 * so callers must handle both.
 */
import { withTimeout } from '@shared/utils/withTimeout';
import { fontDescriptor } from '@/utils/drawing/fonts/fontLoader';

const BUNDLED_WAIT_MS = 2000;
const WEB_WAIT_MS = 5000;

/**
 * The regular face stands for the whole family: bold and italic are not waited for.
 */
const regularFaceOf = (family: string) => fontDescriptor({ family, weight: 'normal', style: 'normal' });

/** Answers whether the page can now draw the family, and rejects when the page's fonts never settle. */
export async function loadShippedFamily(family: string): Promise<boolean> {
  const { fonts } = document;
  const face = regularFaceOf(family);

  await withTimeout(fonts.ready, BUNDLED_WAIT_MS, { message: `Font "${family}" ready timeout` });
  if (fonts.check(face)) return true;

  // A failed load and one that takes too long both become false, which leaves the wait for
  // fonts.ready above as the step that rejects on a timeout.
  return withTimeout(fonts.load(face), BUNDLED_WAIT_MS).then(
    () => true,
    () => false,
  );
}

function linkStylesheet(href: string, family: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const link = Object.assign(document.createElement('link'), {
      rel: 'stylesheet',
      crossOrigin: 'anonymous',
      href,
    });

    link.addEventListener('load', resolve);
    link.addEventListener('error', () => reject(new Error(`Failed to load ${family}`)));
    document.head.append(link);
  });
}

/** A build that names no font service asks nobody. */
export async function loadWebFamily(family: string, weights: readonly number[]): Promise<void> {
  const service: string | undefined = import.meta.env.VITE_WEB_FONTS_URL;
  if (!service) throw new Error('No web font service is set up');

  // Weights 400 and 700 become "wght@400;700".
  const query = `family=${encodeURIComponent(family)}:wght@${weights.join(';')}&display=swap`;
  const wait = (step: string, work: Promise<unknown>) =>
    withTimeout(work, WEB_WAIT_MS, { message: `Google Font "${family}" ${step} timeout` });

  // The stylesheet must come first, because it declares the faces that the later load looks up.
  // Each step has its own limit, so the three together can take up to 15 seconds.
  await wait('stylesheet', linkStylesheet(new URL(`/css2?${query}`, service).href, family));
  await wait('ready', document.fonts.ready);
  await wait('load', document.fonts.load(regularFaceOf(family)));
}
