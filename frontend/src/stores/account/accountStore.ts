import { isRecord } from '@shared/utils/isRecord';
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { readProfile, readTeam, type Seat, type Team, type UserProfile } from './teamDocuments';

/** "ready" has an account and a seat; "guest" is the workspace without an account. */
type AuthStatus = 'unauthenticated' | 'selecting_seat' | 'ready' | 'guest';

/** The signed-in person, as the sign-in service knows them. */
interface SignedInUser {
  readonly uid: string;
  readonly email: string | null;
  readonly displayName: string | null;
}

/** What is remembered of the last sign-in on this computer, so that it need not wait for the cloud. */
interface KeptAccount {
  currentUser: UserProfile | null;
  currentTeam: Team | null;
  lastSeatId: string | null;
  /**
   * The id of the computer on which that seat was noted, where it is known. What was copied from another computer tells
   * nothing of this one's seat.
   */
  lastSeatDeviceId: string | null;
  /** Of the church that this computer worked for when it last became a guest's, as it does while the cloud is away. */
  lastCcliLicenseNumber: string | null;
}

interface AccountState extends KeptAccount {
  authStatus: AuthStatus;
  /** Until the page has found out who is signed in. */
  isCheckingAuth: boolean;
  /** The live sign-in. Without one, `currentUser` is only remembered. */
  firebaseUser: SignedInUser | null;
  /** The account's church, until somebody has said that this computer belongs to it. Nothing is synced before that. */
  churchToJoin: Team | null;
  selectedSeat: Seat | null;
  /** The workspace shows while the page is still finding out, since it will most likely end there. */
  revealWorkspaceEarly: boolean;
  /**
   * Rises whenever an account is left. What was asked for that account can tell by it that the answer comes too late,
   * and whatever keeps something of the account lets go of it then.
   */
  authEpoch: number;
  /** Rises when an account is left for good: panels may hold something of it, such as the list of its seats. */
  workspaceKey: number;
  sessionIdTokenSentToMain: boolean;
  /** The account was left by a sign-out here, and not because the cloud refused it. Nobody has signed in since. */
  hasSignedOut: boolean;
}

const NO_ACCOUNT = { currentUser: null, currentTeam: null, churchToJoin: null, selectedSeat: null };

function readKeptAccount(stored: unknown): KeptAccount {
  const { currentUser, currentTeam, lastSeatId, lastSeatDeviceId, lastCcliLicenseNumber } = isRecord(stored)
    ? stored
    : {};

  return {
    currentUser:
      isRecord(currentUser) && typeof currentUser.uid === 'string'
        ? readProfile(currentUser.uid, currentUser)
        : null,
    currentTeam:
      isRecord(currentTeam) && typeof currentTeam.id === 'string'
        ? readTeam(currentTeam.id, currentTeam)
        : null,
    lastSeatId: typeof lastSeatId === 'string' ? lastSeatId : null,
    lastSeatDeviceId: typeof lastSeatDeviceId === 'string' ? lastSeatDeviceId : null,
    lastCcliLicenseNumber: typeof lastCcliLicenseNumber === 'string' ? lastCcliLicenseNumber : null,
  };
}

/** Whether this computer was left signed in, with a church and a seat that belong together. */
function isWholeSignIn({ currentUser, currentTeam, lastSeatId }: KeptAccount): boolean {
  return lastSeatId !== null && currentTeam !== null && currentUser?.teamId === currentTeam.id;
}

/** Who is signed in on this computer, for which church, and on which of its seats. */
export const useAccountStore = create<AccountState>()(
  persist(
    (): AccountState => ({
      ...NO_ACCOUNT,
      lastSeatId: null,
      lastSeatDeviceId: null,
      lastCcliLicenseNumber: null,
      authStatus: 'unauthenticated',
      isCheckingAuth: true,
      revealWorkspaceEarly: false,
      firebaseUser: null,
      authEpoch: 0,
      workspaceKey: 0,
      sessionIdTokenSentToMain: false,
      hasSignedOut: false,
    }),
    {
      name: 'kesrin-auth',
      version: 2,
      partialize: ({
        currentUser,
        currentTeam,
        lastSeatId,
        lastSeatDeviceId,
        lastCcliLicenseNumber,
      }): KeptAccount => ({
        currentUser,
        currentTeam,
        lastSeatId,
        lastSeatDeviceId,
        lastCcliLicenseNumber,
      }),
      merge(stored, initial) {
        const kept = readKeptAccount(stored);
        return { ...initial, ...kept, revealWorkspaceEarly: isWholeSignIn(kept) };
      },
    },
  ),
);

/** Whether this build has what signing in takes. Without it, everybody is a guest. */
export function areAccountsOn(): boolean {
  const { firebase, webApiUrl, websiteUrl } = window.appAPI.cloudSettings ?? {};
  return Boolean(firebase && webApiUrl && websiteUrl);
}

/** The church. A guest has none. */
export function currentTeamId(): string | null {
  return useAccountStore.getState().currentTeam?.id ?? null;
}

/** For the permission line of a song. A guest goes by the church that this computer worked for before. */
export function churchCcliLicenseNumber(
  { currentTeam, lastCcliLicenseNumber }: KeptAccount = useAccountStore.getState(),
): string | undefined {
  return currentTeam ? currentTeam.ccliLicenseNumber : (lastCcliLicenseNumber ?? undefined);
}

/** What fills the window: "curtain" until it is known what the account opens. */
export type AccountLayer = 'curtain' | AccountStep | 'workspace';

/** What an account still asks for. */
export type AccountStep = 'sign-in' | 'church' | 'seat';

export function selectAccountLayer({
  isCheckingAuth,
  revealWorkspaceEarly,
  authStatus,
  churchToJoin,
}: AccountState): AccountLayer {
  if (isCheckingAuth) return revealWorkspaceEarly ? 'workspace' : 'curtain';
  if (authStatus === 'unauthenticated') return 'sign-in';
  if (authStatus === 'selecting_seat') return churchToJoin ? 'church' : 'seat';
  return 'workspace';
}

/** What the window asks for in place of the workspace, if anything. */
export function accountStepOf(layer: AccountLayer): AccountStep | undefined {
  return layer === 'curtain' || layer === 'workspace' ? undefined : layer;
}

/** `deviceId` is this computer's, where it is known. */
export function selectSeat(seat: Seat, deviceId: string | null = null): void {
  useAccountStore.setState({
    selectedSeat: seat,
    lastSeatId: seat.id,
    lastSeatDeviceId: deviceId,
    authStatus: 'ready',
  });
}

/** Opens the workspace without an account. The seat is remembered for the next sign-in. */
export function enterGuestMode(): void {
  useAccountStore.setState((state) => ({
    ...NO_ACCOUNT,
    lastCcliLicenseNumber: churchCcliLicenseNumber(state) ?? null,
    authStatus: 'guest',
    authEpoch: state.authEpoch + 1,
  }));
}

/** Forgets the account and everything remembered of it. */
export function resetAccount(
  authStatus: 'unauthenticated' | 'guest' = 'unauthenticated',
  { isSignOut = false } = {},
): void {
  useAccountStore.setState(({ authEpoch, workspaceKey }) => ({
    ...NO_ACCOUNT,
    hasSignedOut: isSignOut,
    lastSeatId: null,
    lastSeatDeviceId: null,
    lastCcliLicenseNumber: null,
    firebaseUser: null,
    authStatus,
    authEpoch: authEpoch + 1,
    workspaceKey: workspaceKey + 1,
  }));
}
