export interface UpdateStatus {
  state: 'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'error';
  /** Of the release that is offered or ready. */
  version?: string;
  /** Of the download, in whole percent. */
  progress?: number;
  /** In bytes. */
  transferred?: number;
  total?: number;
  bytesPerSecond?: number;
  error?: string;
  /** An install was started, and the program is still here. */
  installStalled?: true;
}

/** What a check that the operator asked for has come to. */
export interface UpdateCheckReply extends UpdateStatus {
  /** The check ran, and found nothing newer. */
  upToDate?: true;
}
