interface AccountUser {
  uid: string;
  email: string | null;
}

interface LegalAcceptance {
  document: 'tos' | 'mic-disclosure';
  version: string;
  acceptedAt: string;
}

/** Who is signed in. Without a cloud the operator is a guest, and there is nobody. */
export function currentUser(): AccountUser | null {
  return null;
}

/** The church's team. A guest has none. */
export function currentTeamId(): string | null {
  return null;
}

/** Hands an acceptance to the account's record. A guest's stays in the settings alone. */
export function recordLegalAcceptance(_acceptance: LegalAcceptance): void {}

/** The church's CCLI licence number, for the permission line of a song; a guest has none. */
export function churchCcliLicenseNumber(): string | undefined {
  return undefined;
}

/** Whether the signed-in user may do a thing for the church's team. A guest has no team. */
export function hasTeamPermission(_permission: 'library.edit'): boolean {
  return false;
}
