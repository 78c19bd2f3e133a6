import type { Emits, Unsubscribe } from './events';

export interface PowerEvents {
  /** The computer goes to sleep within a second or two. Only on a host that is told of it. */
  suspend: [];
  resume: [];
  'unlock-screen': [];
  /** The system is about to end every program. Only on macOS and Linux; a window hears of it on Windows. */
  shutdown: [];
}

export interface ShellPower extends Emits<PowerEvents> {
  /** Keeps the displays awake until the returned function is called. */
  preventDisplaySleep(): Unsubscribe;
}

export interface ThemeEvents {
  updated: [];
}

export interface ShellTheme extends Emits<ThemeEvents> {
  shouldUseDarkColors(): boolean;
}

/** Encryption under a key that the operating system guards. Both directions reject where it is unavailable. */
export interface ShellSecrets {
  isEncryptionAvailable(): Promise<boolean>;
  encryptString(text: string): Promise<Buffer>;
  decryptString(encrypted: Buffer): Promise<string>;
  /** Only on Linux, and only on a host that falls back to a built-in password where there is no keyring. */
  getSelectedStorageBackend?(): string;
}

export interface NotificationOptions {
  title: string;
  body: string;
  silent?: boolean;
  /** Only on a host that hears of clicks. */
  onClick?(): void;
}

export interface ShellDesktop {
  openExternal(url: string): Promise<void>;
  showItemInFolder(path: string): void;
  supportsNotifications(): boolean;
  showNotification(options: NotificationOptions): void;
}
