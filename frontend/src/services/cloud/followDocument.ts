import { reportLabelledError } from '@/utils/errorReporting';
import type { CloudDocument } from './CloudDb';
import { getCloudDb } from './cloudClient';
import { createResilientSubscription, type ResilientSubscription } from './resilientSubscription';

interface FollowedDocument {
  /** For the log. */
  name: string;
  path: string;
  /** Under which a failure of the listener is reported. */
  errorLabel: string;
  /** Reports also when only `fromCache` has changed. */
  withCacheChanges?: boolean;
  onDocument(document: CloudDocument): void;
}

/** Keeps one listener on a document, through every failure, until it is stopped. */
export function followDocument({
  name,
  path,
  errorLabel,
  withCacheChanges,
  onDocument,
}: FollowedDocument): ResilientSubscription {
  return createResilientSubscription({
    name,
    async attach({ onPayload, onError }) {
      const db = await getCloudDb();
      return db.watchDocument(path, {
        withCacheChanges,
        onPayload(document) {
          onPayload();
          onDocument(document);
        },
        onError(error) {
          reportLabelledError(errorLabel, error);
          onError(error);
        },
      });
    },
  });
}
