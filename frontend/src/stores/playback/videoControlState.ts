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
  /** What the operator has set. Clips take it over from each other. */
  volume: number;
  /** The volume at the start of the clip that plays, which is never 0. */
  volumeAtStart: number;
  playbackRate: number;
  /** Silences every output. */
  muted: boolean;
  /** A clip that was started while its screen was cleared waits on its first frame. */
  isHeld: boolean;
  /** What the operator chose in the controls, by media key, for as long as that video shows. */
  loopChoices: Readonly<Record<string, boolean>>;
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
  isClipPlaying(source: string): boolean;
  hasClipEnded(source: string): boolean;
  getAnyPlayingVideo(): FoundVideo | null;
  getAnyControllableVideo(): FoundVideo | null;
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
  /** Has a video loop by its own setting again. */
  forgetLoopChoice(source: string): void;
  /** One that has ended stays so: only the operator starts it again. */
  applyLoop(element: HTMLVideoElement, loop: boolean): void;
  /** Plays the clip of this file from its beginning, as if it had just come onto the screens. */
  restartClip(source: string): void;
  setHeld(isHeld: boolean): void;
  /** To be called when copies of a video begin to play. */
  keepInStep(): void;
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
