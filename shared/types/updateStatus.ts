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
  /** It was to be installed a moment ago, and this is still the old version. */
  installStalled?: true;
}

/** What a check that the operator asked for has come to. */
export interface UpdateCheckReply extends UpdateStatus {
  /** The check ran, and found nothing newer. */
  upToDate?: true;
}
