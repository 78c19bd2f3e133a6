/*
 * Turns a question into the full list of events for one reply, with no state and no waiting. The
 * words come from one test for help, the actions from a table of patterns, and both are put in
 * sending order between a start and an end event. Whoever calls it does the streaming.
 */
import type { ReplyEvent } from '@cloud/assistant';

type Event = ReplyEvent;

const highlight = (target: string, say: string): Event => ({
  type: 'action',
  action: 'highlight',
  target,
  say,
});
const workflow = (target: string, say: string): Event => ({
  type: 'action',
  action: 'workflow',
  target,
  say,
});

/** What is done beside the words of a reply, by a word of the question. */
const ACTIONS: [RegExp, (words: string) => Event[]][] = [
  [/where is.*settings/i, () => [highlight('topbar.settings', 'Settings are up here.')]],
  [/find a song/i, () => [workflow('search-song', "I'll show you.")]],
  [/displays/i, () => [workflow('setup-displays', "Let's set them up.")]],
  [/screen/i, () => [workflow('fix-screens', "Let's look at your screens.")]],
  [/sound/i, () => [workflow('set-up-sound', "Let's set up your sound.")]],
  [/add a song/i, () => [workflow('open-add-song', "Let's add one.")]],
  [/open (\w[\w-]*)/i, (target) => [{ type: 'action', action: 'open', target, say: 'Here you are.' }]],
  [/close (\w[\w:-]*)/i, (target) => [{ type: 'action', action: 'dismiss', target, say: 'Closed.' }]],
  [
    /invite (\S+@\S+)/i,
    (email) => [
      { type: 'action_proposal', proposal_id: `invite:${email}`, action: 'invite_member', params: { email } },
    ],
  ],
];

const GUIDE = `Here is how a service comes together.

1. Find a song or a verse in the library on the left, and drag it onto the timeline.
2. Click a slide to put it on the screens.
3. Press the space bar for the next one.`;

/** What the assistant says. It knows a few keywords, and runs no language model. */
function wordsFor(question: string): string {
  // planReply uses the same pattern for its support link, so change both together, or the guide
  // and the link come apart.
  if (/help|how/i.test(question)) return GUIDE;
  return `You asked: “${question}”. This local assistant only knows a few words.`;
}

/** A reply, token by token, in the order in which the service sends its events. */
export function planReply(question: string, replyId: string, website: string): Event[] {
  // The first pattern in the table's order wins, so "find a song for the screen" starts the song
  // search and not the screen help.
  const found = ACTIONS.map(([pattern, actions]) => ({ match: pattern.exec(question), actions })).find(
    ({ match }) => match,
  );
  // The captured word becomes the target: "open library" gives "library". Patterns without a group
  // get an empty string, which their actions ignore.
  const actions = found?.match ? found.actions(found.match[1] ?? '') : [];
  const text = wordsFor(question);
  const link: Event[] = /help|how/i.test(question)
    ? [{ type: 'action', action: 'link', title: 'Get help', url: `${website}/support` }]
    : [];

  // Each token keeps the white space after it, so "You asked" goes out as "You " and "asked", and
  // the tokens joined together equal full_text.
  return [
    { type: 'message_started', bot_message_id: replyId },
    ...(text.match(/\S+\s*/g) ?? []).map((content): Event => ({ type: 'token', content })),
    ...link,
    ...actions,
    { type: 'message_end', full_text: text },
    { type: 'rate_info' },
  ];
}
