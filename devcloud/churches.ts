/*
 * Fills a cloud state with two made-up churches. For each, the team document is written first,
 * then its seats, then an account and a user document for each person, who is tied to the church
 * by `teamId`. A `RelaySocket` is refused unless its seat is among the documents.
 */
import type { CloudState } from './state/CloudState';

/** Everyone's. */
export const PASSWORD = 'hallelujah';

/** Made up, like everyone in them. */
export const CHURCHES = {
  grace: {
    teamId: 'grace-chapel',
    name: 'Grace Chapel',
    seats: { hall: 'Main hall', youth: 'Youth room' },
    people: {
      owner: { uid: 'ruth', name: 'Ruth Okafor', email: 'ruth@grace.example', role: 'admin' },
      /** May not edit the library. */
      operator: { uid: 'sam', name: 'Sam Lindqvist', email: 'sam@grace.example', role: 'operator' },
    },
  },
  hope: {
    teamId: 'hope-community',
    name: 'Hope Community Church',
    seats: { studio: 'Studio' },
    people: { owner: { uid: 'dana', name: 'Dana Reyes', email: 'dana@hope.example', role: 'admin' } },
  },
} as const;

export function addChurches({ accounts, documents }: CloudState): void {
  for (const { teamId, name, seats, people } of Object.values(CHURCHES)) {
    documents.commit({
      [`teams/${teamId}`]: {
        name,
        organizationName: name,
        memberCount: Object.keys(people).length,
        ownerId: people.owner.uid,
        recording: { keep: false },
      },
    });

    // The seat listed first becomes the default, so at Grace Chapel that is `hall`; reordering
    // `seats` moves it.
    for (const [index, [seatId, seatName]] of Object.entries(seats).entries()) {
      documents.commit({ [`teams/${teamId}/seats/${seatId}`]: { name: seatName, isDefault: index === 0 } });
    }

    for (const { uid, name: displayName, email, role } of Object.values(people)) {
      // The account serves signing in, while the user document holds the team and the role; both
      // go by the same uid.
      accounts.add({ uid, email, displayName, password: PASSWORD });
      documents.commit({ [`users/${uid}`]: { teamId, email, displayName, role } });
    }
  }
}
