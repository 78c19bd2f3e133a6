/** How an attempt to make the posts of a service ended. */
export type MakeOutcome =
  | 'made'
  /** Something could not be checked yet; a later attempt may go further. */
  | 'waiting'
  | 'no_team'
  | 'other_church'
  | 'not_a_service'
  | 'switch_off'
  | 'outside_service_times'
  | 'in_progress'
  | 'already_made'
  | 'nothing_to_post'
  /** It is the day of the next service already. */
  | 'too_late'
  | 'cannot_draw'
  /** By the writer's own filter. */
  | 'refused'
  | 'failed'
  /** Another computer of the church made them first. */
  | 'other_computer';

/** What a person is told when a service got no posts. */
export const NO_POSTS_SENTENCES: Record<Exclude<MakeOutcome, 'made'>, string> = {
  waiting: "Couldn't make posts just now. Check your internet connection and try again.",
  no_team: 'Sign in with your church to make posts.',
  other_church: 'That service belongs to another church.',
  not_a_service: 'That was too short for a service, so it got no posts.',
  switch_off: 'Posts are turned off for that service.',
  outside_service_times: 'That was not at one of your service times, so it got no posts.',
  in_progress: 'The posts of that service are being made.',
  already_made: 'That service has its posts already.',
  nothing_to_post: 'There was nothing to make posts of in that service.',
  too_late: 'An earlier service got no posts before the next one was due. You can still make them.',
  cannot_draw: "This computer couldn't draw the pictures for your posts.",
  refused: "No posts were made: the writer couldn't use what was said in that service.",
  failed: "Your posts couldn't be made. You can try again from an earlier service.",
  other_computer: 'Another computer of your church is making those posts.',
};
