/*
 * Serves a church's Sunday posts, their settings and their pictures from memory. Each team has one
 * ChurchPosts record, made on first use, which holds its settings, its PostBook, its connected
 * accounts and the platforms that refuse. Most route handlers find that record through the
 * caller's membership, let the settings or the book do the work, and send posts out through show.
 * The book asks for the settings, accounts and refusals through a callback, so a change made by a
 * route or by the demo's controls reaches it without being passed on.
 */
import { randomUUID } from 'node:crypto';
import {
  newPostSchema,
  type PostFailReason,
  pictureFormSchema,
  postChangeSchema,
  postRemovalSchema,
  postsFilterSchema,
  postsOptionsChangeSchema,
  postsPausedSchema,
  postsSettingsChangeSchema,
  SOCIAL_PLATFORMS,
  type SocialAccounts,
  type SocialPlatform,
} from '@cloud/sundayPosts';
import { TEAM_ROLES } from '@cloud/teamRoles';
import type { z } from 'zod';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { Prop } from '../frame/Prop';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { SeatTimelines } from '../sync/SeatTimelines';
import { addPastService } from './addPastService';
import { addSampleWeek } from './addSampleWeek';
import { PostBook, type StoredPost } from './PostBook';
import { PostsSettings } from './PostsSettings';

interface ChurchPosts extends SocialAccounts {
  settings: PostsSettings;
  book: PostBook;
  /**
   * Changed in place with set and clear, never replaced, because the book's callback hands out
   * this same Map.
   */
  refusals: Map<SocialPlatform, PostFailReason>;
}

/** A church's posts: what is drafted, when it goes out, and where to. */
export function startPosts(cloud: ServiceFrame) {
  const { now } = cloud.state;
  const churches = new Map<string, ChurchPosts>();
  /** Platforms fetch the pictures, so their addresses are open to whoever knows them. */
  const pictureKeys = new Map<string, { teamId: string; postId: string; rev: number }>();

  function churchOf(teamId: string): ChurchPosts {
    const known = churches.get(teamId);
    if (known) return known;

    const settings = new PostsSettings(now);
    const refusals = new Map<SocialPlatform, PostFailReason>();
    // The callback reads church.accounts when it is called, as connectAccounts puts a new array
    // there; a copy taken here would stay empty. It also names church before the object is
    // finished, so PostBook must not call it from its constructor.
    const church: ChurchPosts = {
      settings,
      refusals,
      accounts: [],
      removed: null,
      book: new PostBook(now, () => ({
        isOn: settings.isOn,
        isPaused: settings.isPaused,
        accounts: church.accounts,
        refusals,
      })),
    };
    churches.set(teamId, church);
    return church;
  }

  // The team id is taken from the membership that was found, so a record is made only after
  // request.member has returned.
  const churchAsked = (request: CloudRequest) => churchOf(request.member(request.param('teamId')).teamId);

  // The stricter way to a church's record, for its settings and options. A role that TEAM_ROLES
  // does not list gives undefined and is refused in the same way as one without the right. Pausing
  // and the posts themselves go through churchAsked instead.
  function churchManaged(request: CloudRequest): ChurchPosts {
    const { teamId, role } = request.member(request.param('teamId'));
    if (!TEAM_ROLES[role]?.includes('team.identity')) throw new Refusal(403, 'ROLE_FORBIDDEN');
    return churchOf(teamId);
  }

  // The picture is taken out of the post before the rest is spread, so its bytes stay out of the
  // JSON and only an address and the aspect go along.
  function show(request: CloudRequest, { picture, ...post }: StoredPost): object {
    const teamId = request.param('teamId');
    // Without a picture the && stops early, so keyOf makes no key for a post that has nothing to
    // show.
    const pictureUrl = picture && `${request.url.origin}/post-pictures/${keyOf(teamId, post)}.jpg`;
    return { ...post, pictureUrl, pictureThumbUrl: pictureUrl, pictureAspect: picture?.aspect ?? null };
  }

  // The same team, post and rev give the same key each time, so a picture's address stays the same
  // between two listings. When rev goes from 3 to 4 the post gets a second key, and with it a new
  // address that no cache has seen.
  function keyOf(teamId: string, { id: postId, rev }: Pick<StoredPost, 'id' | 'rev'>): string {
    for (const [key, shown] of pictureKeys)
      if (shown.teamId === teamId && shown.postId === postId && shown.rev === rev) return key;

    const key = randomUUID();
    pictureKeys.set(key, { teamId, postId, rev });
    return key;
  }

  const path = '/api/teams/{teamId}/sunday-posts' as const;

  cloud.route(`GET ${path}/settings`, (request) => ({ json: churchAsked(request).settings.shown() }));
  cloud.route(`PUT ${path}/settings`, (request) => {
    const { settings } = churchManaged(request);
    settings.change(request.read(postsSettingsChangeSchema));
    return { json: settings.shown() };
  });
  cloud.route(`PUT ${path}/options`, (request) => {
    const { settings } = churchManaged(request);
    settings.changeOptions(readOptions(request));
    return { json: settings.shown() };
  });
  cloud.route(`PUT ${path}/paused`, (request) => {
    const { settings } = churchAsked(request);
    settings.setPaused(request.read(postsPausedSchema).paused);
    return { json: settings.shown() };
  });

  cloud.route(`GET ${path}`, (request) => {
    const { book } = churchAsked(request);
    const { posts, truncated } = book.list(readValues(request.url.searchParams, postsFilterSchema));
    return { json: { posts: posts.map((post) => show(request, post)), truncated } };
  });
  cloud.route(`POST ${path}`, (request) => {
    const { created, post } = churchAsked(request).book.create(request.read(newPostSchema));
    return { json: { created, post: show(request, post) } };
  });
  cloud.route(`GET ${path}/{postId}`, (request) => ({
    json: show(request, churchAsked(request).book.find(request.param('postId'))),
  }));
  cloud.route(`PUT ${path}/{postId}`, (request) => {
    const { book } = churchAsked(request);
    return { json: show(request, book.change(request.param('postId'), request.read(postChangeSchema))) };
  });
  cloud.route(`DELETE ${path}/{postId}`, (request) => {
    // Read before the church is looked up, so a query that does not fit the schema answers 422 and
    // nothing is removed.
    const { createdAt } = readValues(request.url.searchParams, postRemovalSchema);
    churchAsked(request).book.remove(request.param('postId'), createdAt);
    return { json: {} };
  });
  cloud.route(`PUT ${path}/{postId}/picture`, async (request) => {
    const { book } = churchAsked(request);
    // Response serves here as the parser of the multipart body. The boundary between the parts is
    // named in the Content-Type header, so the request's own header has to go along with the
    // bytes.
    const form = await new Response(new Uint8Array(request.bytes), {
      headers: { 'Content-Type': request.headers['content-type'] ?? '' },
    }).formData();
    const picture = form.get('picture');
    // A missing field gives null and a plain text field gives a string, so this one check turns
    // both away.
    if (!(picture instanceof Blob)) throw new Refusal(422, 'INVALID_PICTURE');

    const { baseRev, ...size } = readValues(form, pictureFormSchema);
    const bytes = await picture.bytes();
    return { json: show(request, book.setPicture(request.param('postId'), bytes, size, baseRev)) };
  });

  cloud.route('GET /post-pictures/{key}.jpg', (request) => {
    const shown = pictureKeys.get(request.param('key'));
    // Looked up by team and post alone, so an older key leads to the picture that the post has
    // now.
    const picture = shown && churchOf(shown.teamId).book.find(shown.postId).picture;
    if (!picture) throw new Refusal(404, 'NO_SUCH_PICTURE');
    return { headers: { 'Content-Type': 'image/jpeg' }, bytes: picture.bytes };
  });

  cloud.route('GET /api/teams/{teamId}/social-accounts', (request) => {
    const { accounts, removed } = churchAsked(request);
    return { json: { accounts, removed } };
  });

  /** As on the web site. */
  function connectAccounts(teamId: string, name: string): void {
    const accountOf = (platform: SocialPlatform) =>
      ({ accountId: `${teamId}-${platform}`, platform, name, status: 'connected' }) as const;
    // Assigned onto the existing record, since the book and the prop both hold on to it. Refusals
    // stay as they were.
    Object.assign(churchOf(teamId), { removed: null, accounts: SOCIAL_PLATFORMS.map(accountOf) });
  }

  function platformsProp(teamId: string, name: string): Prop {
    const church = churchOf(teamId);
    const { refusals } = church;
    return {
      name: 'Facebook and Instagram',
      about: `The accounts of ${name}, to which its posts go.`,
      status: () => (church.accounts.length > 0 ? 'Connected' : 'Not connected'),
      actions(): ReturnType<Prop['actions']> {
        if (church.accounts.length === 0) return { Connect: () => connectAccounts(teamId, name) };
        // Read once for each call of actions, so the label and what the action does agree even if
        // the refusals change in between.
        const isRefusing = refusals.has('instagram');
        return {
          'Take the connection away': () =>
            Object.assign(church, { accounts: [], removed: { at: new Date(now()).toISOString() } }),
          [isRefusing ? 'Accept posts again' : 'Have Instagram refuse posts']: () =>
            isRefusing ? refusals.clear() : refusals.set('instagram', 'meta_refused'),
        };
      },
    };
  }

  return {
    /** What a test or the demo's page changes behind the program's back. */
    churchOf,
    connectAccounts,
    /** Turns a church's posts on, with a week of them that waits for approval, and earlier services where a seat is given. */
    addSampleWeek(teamId: string, name: string, timeZone: string, seat?: SeatTimelines): void {
      const { settings, book } = churchOf(teamId);
      connectAccounts(teamId, name);
      // Every call adds another prop to the list, so a team should get its sample week once.
      cloud.props.push(platformsProp(teamId, name));
      settings.turnOn(timeZone);
      // This name means the imported function, not the method around it: a method of an object
      // literal is not in scope by its bare name.
      const { serviceDays } = addSampleWeek(book, { timeZone, nowMs: now() });
      if (seat) for (const day of serviceDays) addPastService(seat, day);
    },
  };
}

function readValues<Schema extends z.ZodType>(
  values: Iterable<[string, unknown]>,
  schema: Schema,
): z.output<Schema> {
  // Of a name that occurs twice only the last value is kept: a=1&a=2 is read as a = 2.
  const read = schema.safeParse(Object.fromEntries(values));
  if (!read.success) throw new Refusal(422, 'INVALID_REQUEST', { problem: read.error.message });
  return read.data;
}

/**
 * Differs from request.read in that the refusal names the field at fault. Only the first problem
 * is told, with its path joined by dots: ['days', 0] becomes days.0.
 */
function readOptions(request: CloudRequest): z.output<typeof postsOptionsChangeSchema> {
  const body: unknown = JSON.parse(request.bytes.toString());
  const read = postsOptionsChangeSchema.safeParse(body);
  if (read.success) return read.data;

  throw new Refusal(422, 'INVALID_OPTIONS', { field: read.error.issues[0]?.path.join('.') });
}
