/** What opening a database found. */
export type OpenOutcome =
  'opened' | 'repaired' | 'restored-from-backup' | 'started-empty' | 'kept-as-is' | 'unavailable';

/** The outcomes that the operator is told about. */
export type ToldOutcome = Exclude<OpenOutcome, 'opened' | 'repaired'>;

export type LibraryDatabaseName = 'songs' | 'presets';

export interface LibraryOpenOutcome {
  database: LibraryDatabaseName;
  outcome: ToldOutcome;
  /** Damaged files were moved aside and are still in the data folder. */
  setAside: boolean;
}
