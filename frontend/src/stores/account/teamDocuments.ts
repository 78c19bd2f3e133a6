import { DEFAULT_TEAM_ROLE, TEAM_ROLES } from '@cloud/teamRoles';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { parseAvatar, parseLogo } from '@/utils/account/pictureReferences';

/** What a document of the cloud holds, none of it checked yet. */
type StoredFields = Record<string, unknown>;

export interface UserProfile {
  uid: string;
  email?: string;
  displayName?: string;
  teamId?: string;
  /** One that exists. */
  role: string;
  avatar: ReturnType<typeof parseAvatar>;
}

/** A church. */
export interface Team {
  id: string;
  name: string;
  organizationName: string;
  memberCount: number;
  /** Whether the audio of its services may be kept. */
  recording: { keep: boolean };
  ccliLicenseNumber?: string;
  ownerId?: string;
  logo?: ReturnType<typeof parseLogo>;
}

/** One of a church's places for a computer, such as its sound booth. */
export interface Seat {
  id: string;
  name: string;
  location?: string;
  isDefault: boolean;
  lastUsedAt?: Date;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined);

export function normalizeRole(role: unknown): string {
  return typeof role === 'string' && Object.hasOwn(TEAM_ROLES, role) ? role : DEFAULT_TEAM_ROLE;
}

export function readProfile(
  uid: string,
  { email, displayName, teamId, role, avatar }: StoredFields,
): UserProfile {
  return withoutUndefined<UserProfile>({
    uid,
    email: textOf(email),
    displayName: textOf(displayName),
    teamId: textOf(teamId) || undefined,
    role: normalizeRole(role),
    avatar: parseAvatar(avatar),
  });
}

export function readTeam(id: string, fields: StoredFields): Team {
  const { memberCount, recording } = fields;

  return withoutUndefined<Team>({
    id,
    name: textOf(fields.name) ?? '',
    organizationName: textOf(fields.organizationName) ?? '',
    memberCount: typeof memberCount === 'number' ? memberCount : 0,
    recording: { keep: Object(recording).keep === true },
    ccliLicenseNumber: textOf(fields.ccliLicenseNumber),
    ownerId: textOf(fields.ownerId),
    logo: parseLogo(fields.logo) ?? undefined,
  });
}

/** A time that was stored as a time stamp, as text or in milliseconds. */
function dateOf(value: unknown): Date | undefined {
  if (!(value instanceof Date) && typeof value !== 'string' && typeof value !== 'number') return undefined;

  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

export function readSeat(id: string, { name, location, isDefault, lastUsedAt }: StoredFields): Seat {
  return withoutUndefined<Seat>({
    id,
    name: textOf(name) ?? '',
    location: textOf(location),
    isDefault: isDefault === true,
    lastUsedAt: dateOf(lastUsedAt),
  });
}
