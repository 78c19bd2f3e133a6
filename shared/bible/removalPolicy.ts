/** Which licensed online text must leave this computer, because its licence has ended. */
export interface LicensedTextRemovalPolicy {
  /** Every online translation. */
  all: boolean;
  /** Translation codes, in any letter case. */
  translations: readonly string[];
}

export function policyCovers(policy: LicensedTextRemovalPolicy, version: string | undefined): boolean {
  const code = version?.trim().toUpperCase();
  return policy.all || policy.translations.some((covered) => covered.toUpperCase() === code);
}

export function coversNothing({ all, translations }: LicensedTextRemovalPolicy): boolean {
  return !all && translations.length === 0;
}
