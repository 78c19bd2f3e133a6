import { Accounts } from './Accounts';
import { DocumentStore } from './DocumentStore';
import { PresenceTree } from './PresenceTree';

/** What all services share, so that a request to one changes what a listener of another sees. */
export class CloudState {
  readonly accounts: Accounts;
  readonly documents: DocumentStore;
  readonly presence = new PresenceTree();

  constructor(readonly now: () => number) {
    this.accounts = new Accounts(now);
    this.documents = new DocumentStore(now);
  }
}
