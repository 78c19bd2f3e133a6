/** The signed-in person, as the sign-in service knows them. */
export interface CloudUser {
  readonly uid: string;
  readonly email: string | null;
  readonly displayName: string | null;
  /** Asks the service for a new token when the current one is about to expire, or when forced to. */
  getIdToken(forceRefresh?: boolean): Promise<string>;
}

type UserListener = (user: CloudUser | null) => void;

/** The sign-in service. A failed call rejects with the service's `code`, such as "auth/wrong-password". */
export interface CloudAuth {
  /** Null until the first report of `onUserChanged`. */
  currentUser(): CloudUser | null;
  /** Reports who is signed in, at first as soon as that is known. Answers its own clean-up, as does the next. */
  onUserChanged(listener: UserListener): () => void;
  /** Reports also each renewal of the user's token. */
  onIdTokenChanged(listener: UserListener): () => void;
  signInWithCustomToken(customToken: string): Promise<CloudUser>;
  signInWithEmail(email: string, password: string): Promise<CloudUser>;
  sendPasswordReset(email: string): Promise<void>;
  signOut(): Promise<void>;
}
