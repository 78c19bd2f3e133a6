export interface RecoveryPolicy {
  /** A backup that cannot be read stops the recovery, instead of falling back on an older one. */
  unreadableBackupStops: boolean;
  /** When the check itself cannot run, the database opens without it. */
  keepConnectionWhenCheckFails: boolean;
  /** A constraint failure while rebuilding indexes counts as a repair that did not work. */
  constraintInRepairIsDamage: boolean;
  /** A file that fails its check stays in use for as long as every row still reads. */
  keepReadableFile: boolean;
  /** A missing file with no usable backup is reported as "started-empty". */
  reportLostWithoutBackup: boolean;
  /** A backup whose only fault is an index gets it rebuilt, on the staged copy. */
  reindexStagedBackup: boolean;
  /** A file whose tables don't fit the program's statements counts as damaged. */
  unfitTablesAreDamage: boolean;
}

/** One service's running order: getting on with Sunday matters more than its last few minutes. */
export const TIMELINE_RECOVERY: RecoveryPolicy = {
  unreadableBackupStops: false,
  keepConnectionWhenCheckFails: false,
  constraintInRepairIsDamage: false,
  keepReadableFile: false,
  reportLostWithoutBackup: false,
  reindexStagedBackup: false,
  unfitTablesAreDamage: false,
};

/** A church's songs and designs are irreplaceable: never trade newer data for older. */
export const KEEP_DATA_RECOVERY: RecoveryPolicy = {
  unreadableBackupStops: true,
  keepConnectionWhenCheckFails: true,
  constraintInRepairIsDamage: true,
  keepReadableFile: true,
  reportLostWithoutBackup: true,
  reindexStagedBackup: true,
  unfitTablesAreDamage: false,
};

/** What has no backups, because it can be worked out again or only matters for a day. */
export const REPLACEABLE_RECOVERY: RecoveryPolicy = {
  unreadableBackupStops: false,
  keepConnectionWhenCheckFails: true,
  constraintInRepairIsDamage: true,
  keepReadableFile: false,
  reportLostWithoutBackup: false,
  reindexStagedBackup: false,
  unfitTablesAreDamage: true,
};
