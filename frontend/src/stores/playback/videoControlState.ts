import type { RegisteredVideo } from './registeredVideos';

export interface FoundVideo {
  video: HTMLVideoElement;
  id: string;
}

export interface TransportState {
  /** The element whose events the transport shows. Commands act on every registered element. */
  activeVideo: HTMLVideoElement | null;
  activeVideoId: string | null;
  registeredVideos: ReadonlyMap<string, RegisteredVideo>;
  isLooping: boolean;
  paused: boolean;
  currentTime: number;
  duration: number;
  volume: number;
  playbackRate: number;
  /** Silences every output. */
  muted: boolean;
  /** By media key. */
  loopPreferences: Record<string, boolean>;
  areControlsVisible: boolean;
  lastInteractionTime: number;
}

export interface VideoRegistry {
  registerVideo(element: HTMLVideoElement, id: string, isBackground?: boolean): void;
  unregisterVideo(element: HTMLVideoElement): void;
  promoteActiveByOutput(output: string | null | undefined): void;
  stopAllVideos(): void;
}

export interface VideoQueries {
  hasAnyVideoPlaying(): boolean;
  hasAnyVideoElement(): boolean;
  hasForegroundVideo(): boolean;
  hasAnyForegroundVideo(): boolean;
  getAnyPlayingVideo(): FoundVideo | null;
  getAnyControllableVideo(): FoundVideo | null;
  getLoopPreference(mediaKey: string): boolean;
}

export interface VideoCommands {
  play(): void;
  pause(): void;
  togglePlayPause(): void;
  seek(seconds: number): void;
  setVolume(volume: number): void;
  toggleMute(): void;
  setPlaybackRate(rate: number): void;
  playFromStart(): void;
  toggleLoop(): void;
  setLoopPreference(mediaKey: string, loop: boolean): void;
  showControls(): void;
  hideControls(): void;
}

export type VideoControlState = TransportState & VideoRegistry & VideoQueries & VideoCommands;
export type SetTransport = (change: Partial<TransportState>) => void;
export type GetTransport = () => TransportState;

export const IDLE_TRANSPORT = {
  activeVideo: null,
  activeVideoId: null,
  isLooping: false,
  paused: true,
  currentTime: 0,
  duration: 0,
} satisfies Partial<TransportState>;
