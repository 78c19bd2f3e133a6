import { type PresetMediaAsset, STORE_LINK_LIFETIME_MS } from '@cloud/store';
import type { StoreDoorFailure } from '@shared/store/installResult';
import type { StoreDelivery, StoreDoorAnswer } from './storeDoor';

const REFRESH_MARGIN_MS = 60_000;
/** A clock that is slow would keep a dead link looking good, so its age counts too. */
const LINK_MAX_AGE_MS = STORE_LINK_LIFETIME_MS - 2 * REFRESH_MARGIN_MS;

const isAging = ({ record, receivedAt }: StoreDelivery) =>
  Date.parse(record.expiresAt) - Date.now() < REFRESH_MARGIN_MS || Date.now() - receivedAt > LINK_MAX_AGE_MS;

const isTransient = (failure: StoreDoorFailure) => failure === 'network' || failure === 'server';

/**
 * The links to a design's packages. Several videos over a slow line take longer than a link lives, so the store is asked
 * again when the links get old.
 */
export function freshLinks(first: StoreDelivery, askAgain: () => Promise<StoreDoorAnswer>) {
  let current = first;
  let doorFailure: StoreDoorFailure | null = null;

  return {
    /** Why there was no link, when that was the store's answer. */
    getDoorFailure: () => doorFailure,

    async linkFor(mediaId: string): Promise<PresetMediaAsset | null> {
      if (isAging(current)) {
        const answer = await askAgain();
        if (answer.ok) {
          current = answer;
        } else if (!isTransient(answer.failure) || Date.parse(current.record.expiresAt) <= Date.now()) {
          doorFailure = answer.failure;
          return null;
        }
      }

      // A package that was replaced meanwhile belongs to another version of the design.
      const asset = current.record.assets.get(mediaId);
      const expected = first.record.assets.get(mediaId);
      return asset && asset.packageSha256 === expected?.packageSha256 ? asset : null;
    },
  };
}
