import type { ServiceFrame } from '../frame/ServiceFrame';
import { startAuth } from './auth/startAuth';
import { startDocuments } from './documents/startDocuments';
import { PresenceConnection } from './presence/PresenceConnection';

/** The three services that a page talks to through their own library: sign-in, documents and presence. */
export function startFirebase(cloud: ServiceFrame) {
  const { documents, presence } = cloud.state;
  // Each page that listens is one more.
  documents.setMaxListeners(0);
  presence.setMaxListeners(0);

  startDocuments(cloud);
  cloud.socket('/.ws', (socket, { headers }) => {
    new PresenceConnection(cloud.state, socket, headers.host ?? '');
  });
  return startAuth(cloud);
}
