/** Why the store did not hand over a design. "network" and "server" may pass; the others are refusals. */
export type StoreDoorFailure = 'signed_out' | 'forbidden' | 'not_found' | 'server' | 'network';

export type StoreInstallFailure =
  | StoreDoorFailure
  /** What arrived is not what the store announced. */
  | 'integrity'
  | 'download'
  /** The design shows media from the web that no package brings along. */
  | 'uncovered_media'
  | 'import'
  | 'write'
  /** Nobody had asked for it, and it has to wait or is wanted no longer. */
  | 'called_off';

/** No address, token or part of a design is ever in it. */
export type StoreInstallResult =
  { ok: true; localPresetId: string } | { ok: false; failure: StoreInstallFailure };
