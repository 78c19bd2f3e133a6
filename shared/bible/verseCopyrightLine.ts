import { isLicensedTranslation } from './capabilities';

/** The line shown under a verse. Text in the public domain needs none. */
export function verseCopyrightLine(
  version: string | undefined,
  copyright: string | undefined,
): string | undefined {
  return (isLicensedTranslation(version) && copyright?.trim()) || undefined;
}
