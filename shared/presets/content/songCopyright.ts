export interface SongCredits {
  copyright?: string;
  ccli?: string;
  artist?: string;
  churchCcliLicenseNumber?: string;
}

const PUBLIC_DOMAIN = /public\s+domain/i;

function copyrightLine({ copyright, ccli }: SongCredits): string | undefined {
  if (!ccli || copyright?.includes('CCLI')) return copyright;
  return copyright ? `${copyright} | CCLI: ${ccli}` : `CCLI: ${ccli}`;
}

function permissionLine(licenseNumber: string | undefined): string {
  return licenseNumber ? `Used by Permission. CCLI License #${licenseNumber}` : 'Used by Permission.';
}

/** Up to three lines: the artist, the copyright with the song's number, and the permission. */
export function buildSongCopyrightText(credits: SongCredits): string | undefined {
  const line = copyrightLine(credits);
  const needsPermission = line && !PUBLIC_DOMAIN.test(credits.copyright ?? '');
  const lines = [credits.artist, line, needsPermission && permissionLine(credits.churchCcliLicenseNumber)];

  return lines.filter(Boolean).join('\n') || undefined;
}

/** The same lines for a church with another licence number. */
export function withLicenseNumber(copyrightText: string, licenseNumber: string): string {
  return copyrightText.replace(/^Used by Permission\.( CCLI License #.*)?$/m, () =>
    permissionLine(licenseNumber),
  );
}
