export type TeamPermission = 'library.edit' | 'media.upload' | 'team.recording' | 'team.identity';

/** What each role in a church may do. The person whom the church names as its owner always has the first. */
export const TEAM_ROLES: Record<string, readonly TeamPermission[]> = {
  owner: ['library.edit', 'media.upload', 'team.recording', 'team.identity'],
  admin: ['library.edit', 'media.upload', 'team.recording', 'team.identity'],
  editor: ['library.edit', 'media.upload'],
  operator: ['media.upload'],
};

/** The role of someone whose record names none, or one that no longer exists. */
export const DEFAULT_TEAM_ROLE = 'operator';
