import type { NewSundayPost } from '@cloud/sundayPosts';
import type { MakingProgress } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { ServiceTime } from '@/utils/sundayPosts/times/serviceTimes';
import type { PostPicture } from '../api/postsApi';
import type { PostBackground } from '../backgrounds/postBackgrounds';
import type { WeekDraft } from '../writing/draftWeekPosts';
import type { WeekDraftInput } from '../writing/weekDraftTypes';
import type { PictureRequest } from './renderPostPicture';

/** Another post of the church, earlier or still to come, so that the next ones differ from it. */
export interface PastPicture {
  serviceId: string | null;
  isStory: boolean;
  backgroundId: string | null;
  dueAtMs: number;
  /** The words of a song's picture. */
  songLine?: string;
}

/** What making posts takes from the rest of the program. */
export interface MakingDependencies {
  /** The church that is signed in now. */
  teamId(): string | null;
  churchName(): string | null;
  churchHasLogo(): boolean;
  now(): number;
  getSettings(teamId: string): Promise<SundayPostsSettings>;
  /** When the church meets, as this computer was told. */
  computerServices(): readonly ServiceTime[] | null;

  /** Whether this computer was stopped while it created the posts of a service, be it by a crash. */
  isWeekBegun(teamId: string, serviceId: string): Promise<boolean>;
  noteWeekBegun(teamId: string, serviceId: string, isBegun: boolean): Promise<void>;

  listServicePosts(teamId: string, serviceId: string): Promise<SundayPost[]>;
  createPost(teamId: string, post: NewSundayPost): Promise<{ created: boolean; post: SundayPost }>;
  updateAltText(teamId: string, post: SundayPost, altText: string): Promise<SundayPost>;
  uploadPicture(teamId: string, postId: string, picture: PostPicture): Promise<SundayPost>;
  removePost(teamId: string, postId: string, createdAt: string): Promise<void>;

  /** These change what the page shows. */
  upsertPost(post: SundayPost): void;
  dropPost(postId: string): void;
  reportProgress(serviceId: string, progress: MakingProgress | null): void;

  renderPicture(request: PictureRequest): Promise<PostPicture>;
  listBackgrounds(): PostBackground[];
  listPastPictures(teamId: string): Promise<PastPicture[]>;
  draftWeek(input: WeekDraftInput): Promise<WeekDraft>;
}
