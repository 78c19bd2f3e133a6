/*
 * Answers the store's routes on a ServiceFrame: the catalogue, its manifest, the featured designs,
 * previews, downloads and each person's library. The designs come from one StoreCatalog, made when
 * startStore runs and read anew at each request, so what a caller publishes or withdraws through
 * the returned catalog shows at once. Collections live in memory by uid. An item gets there
 * through collect, is listed by the library route, and can then be marked as synced once.
 */
import { hash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  STORE_CATALOG_PATH,
  STORE_FEATURED_PATH,
  STORE_LIBRARY_PATH,
  STORE_LINK_LIFETIME_MS,
  STORE_MANIFEST_PATH,
} from '@cloud/store';
import { CHURCHES } from '../churches';
import { type Answer, Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { ObjectStorage } from '../storage/ObjectStorage';
import { STORE_FILES } from './designs/storeMedia';
import { type ShelvedDesign, StoreCatalog, storeObjectKey } from './StoreCatalog';

/**
 * While the catalogue lacks this design, the featured answer leaves out hero_banner altogether;
 * staff picks that are gone are passed over one by one.
 */
const HERO = 'drifting-light';
const STAFF_PICKS = ['morning-linen', 'four-seasons', 'open-page', 'sunday-bold'];

/** Pictures of a design stay as they are for a version, so a browser may keep them for when it is offline. */
const KEEP_PICTURES = { 'Cache-Control': 'public, max-age=604800' };

function answerUnlessKnown({ headers }: CloudRequest, json: unknown): Answer {
  // The tag covers the whole JSON text. In the catalogue that includes the origin in the preview
  // addresses, so the same designs asked for under another host get another tag.
  const etag = `"${hash('sha256', JSON.stringify(json))}"`;
  return headers['if-none-match'] === etag ? { status: 304 } : { json, headers: { ETag: etag } };
}

/** A design as anybody may see it. */
function catalogEntryOf({ id, entry, packages }: ShelvedDesign, { origin }: URL) {
  const preview = (ending: string) => `${origin}/store/previews/${id}${ending}`;
  const hasClip = [...packages.values()].some(({ kind }) => kind === 'video');
  const media = Object.fromEntries(
    [...packages].map(([mediaId, { kind, sha256 }]) => [mediaId, { kind, packageSha256: sha256 }]),
  );

  return {
    id,
    ...entry,
    thumbnailUrl: preview('.webp'),
    previewImageUrl: preview('-large.webp'),
    ...(hasClip && { previewClipUrl: preview('.mp4') }),
    assets: { media },
  };
}

interface CollectedDesign {
  addedAt: number;
  syncedToDesktop: boolean;
}

/** The store of designs, which is made up of this project's own. */
export function startStore(cloud: ServiceFrame, storage: ObjectStorage) {
  const catalog = new StoreCatalog(storage);
  /** What each person has collected on the web site. */
  const collections = new Map<string, Map<string, CollectedDesign>>();
  // The empty map is not stored, so reading the library of a person who has collected nothing
  // leaves no trace. That is why collect has to put the map back.
  const collectionOf = (uid: string) => collections.get(uid) ?? new Map<string, CollectedDesign>();

  function collect(uid: string, presetId: string): void {
    // Collecting a design again replaces its item: it gets a new time and counts as not synced, so
    // it can be marked once more.
    const collection = collectionOf(uid).set(presetId, {
      addedAt: cloud.state.now(),
      syncedToDesktop: false,
    });
    collections.set(uid, collection);
  }

  cloud.route(`GET ${STORE_CATALOG_PATH}`, (request) =>
    answerUnlessKnown(request, {
      presets: catalog.list().map((design) => catalogEntryOf(design, request.url)),
    }),
  );
  cloud.route(`GET ${STORE_MANIFEST_PATH}`, (request) =>
    answerUnlessKnown(request, { presets: catalog.manifest() }),
  );

  cloud.route(`GET ${STORE_FEATURED_PATH}`, (request) => {
    const entriesOf = (ids: string[]) =>
      ids.flatMap((id) => {
        const design = catalog.find(id);
        return design ? [catalogEntryOf(design, request.url)] : [];
      });
    const presets = entriesOf([HERO]);
    const hero = {
      slotId: 'hero',
      title: 'Light that moves with the song',
      subtitle: 'A seamless video loop under large, clear words. Made for evening worship.',
      badgeText: 'New this month',
      ctaText: 'Add to library',
      heroGradient: 'linear-gradient(110deg, #2a0d1c, #6b2419 60%, #a8542a)',
      presets,
    };

    return answerUnlessKnown(request, {
      placements: {
        ...(presets.length > 0 && { hero_banner: hero }),
        staff_picks: { slotId: 'picks', title: 'Staff picks', presets: entriesOf(STAFF_PICKS) },
      },
    });
  });

  cloud.route('GET /store/previews/{file}', (request) => {
    const file = request.param('file');
    // Neither a slash nor a second dot gets through, which keeps the joined path inside the
    // previews folder: open-page-large.webp passes, ../media.webp is a 404.
    if (!/^[\w-]+\.(webp|mp4)$/.test(file)) throw new Refusal(404, 'NO_SUCH_PREVIEW');

    const type = file.endsWith('mp4') ? 'video/mp4' : 'image/webp';
    return {
      bytes: readFileSync(join(STORE_FILES, 'previews', file)),
      headers: { ...KEEP_PICTURES, 'Content-Type': type },
    };
  });

  cloud.route(`POST ${STORE_CATALOG_PATH}/{presetId}/download`, (request) => {
    request.account();
    const design = catalog.find(request.param('presetId'));
    if (!design) throw new Refusal(404, 'PRESET_NOT_FOUND');

    const { origin } = request.url;
    const link = (sha256: string) => storage.sign(origin, 'GET', storeObjectKey(sha256));
    // Takes the place of the media in the catalogue entry, because assets is written after the
    // spread below. It adds a signed link to the digest of each package.
    const media = Object.fromEntries(
      [...design.packages].map(([mediaId, { kind, sha256 }]) => [
        mediaId,
        { kind, packageUrl: link(sha256), packageSha256: sha256 },
      ]),
    );
    return {
      json: {
        ...catalogEntryOf(design, request.url),
        presetUrl: link(design.sha256),
        presetSha256: design.sha256,
        expiresAt: new Date(cloud.state.now() + STORE_LINK_LIFETIME_MS).toISOString(),
        assets: { media },
      },
    };
  });

  cloud.route(`GET ${STORE_LIBRARY_PATH}`, (request) => {
    // Without a since, or with one that is no date, Date.parse gives NaN and the 0 lets every item
    // through. The comparison below includes the moment itself, so an item added exactly at since
    // is listed.
    const since = Date.parse(request.url.searchParams.get('since') ?? '') || 0;
    const items = [...collectionOf(request.account().uid)].flatMap(
      ([presetId, { addedAt, syncedToDesktop }]) =>
        addedAt >= since ? [{ presetId, syncedToDesktop, addedAt: new Date(addedAt).toISOString() }] : [],
    );
    return { json: { items } };
  });

  cloud.route(`POST ${STORE_LIBRARY_PATH}/{presetId}/mark-synced`, (request) => {
    const item = collectionOf(request.account().uid).get(request.param('presetId'));
    if (!item) throw new Refusal(404, 'NOT_IN_LIBRARY');
    // A second call for the same item ends here, until the design is collected anew.
    if (item.syncedToDesktop) throw new Refusal(409, 'ALREADY_SYNCED');
    item.syncedToDesktop = true;
    return {};
  });

  const { owner } = CHURCHES.grace.people;
  cloud.props.push({
    name: 'The preset store on the web',
    about: `What ${owner.name} collects there arrives on a computer within half an hour, or when it starts.`,
    // Worked out at each call, so a collected design drops off the list and a withdrawn one is no
    // longer offered.
    actions: () =>
      Object.fromEntries(
        catalog
          .list()
          .filter(({ id }) => !collectionOf(owner.uid).has(id))
          .map(({ id, entry }) => [`Collect ${entry.name}`, () => collect(owner.uid, id)]),
      ),
    status: () => `Collected: ${collectionOf(owner.uid).size}`,
  });

  return { catalog, collect };
}
