import type { OutputRole } from '@shared/frames/outputRole';
import { Ban, type LucideIcon, MicVocal, Projector, Radio } from 'lucide-react';

/** "UNASSIGNED" is only ever a choice in the screen set-up: no output carries it. */
export type ScreenRole = OutputRole | 'UNASSIGNED';

interface ScreenRoleInfo {
  role: ScreenRole;
  label: string;
  subtext: string;
  icon: LucideIcon;
  color: string;
  defaultName?: string;
  /** Notices about a cabled screen advise checking the cable. */
  isCabled?: boolean;
}

const ROLE_INFO: Record<ScreenRole, ScreenRoleInfo> = {
  MAIN: {
    role: 'MAIN',
    label: 'Audience screen',
    subtext: 'Slides for the room',
    icon: Projector,
    color: 'var(--color-accent)',
    defaultName: 'Audience',
    isCabled: true,
  },
  STREAM: {
    role: 'STREAM',
    label: 'Livestream',
    subtext: 'Words over video',
    icon: Radio,
    color: 'var(--color-success)',
    defaultName: 'Livestream',
  },
  CONFIDENCE: {
    role: 'CONFIDENCE',
    label: 'Stage display',
    subtext: 'Now and up next',
    icon: MicVocal,
    color: 'var(--color-warning)',
    defaultName: 'Stage',
    isCabled: true,
  },
  UNASSIGNED: {
    role: 'UNASSIGNED',
    label: 'Not in use',
    subtext: 'Shows nothing',
    icon: Ban,
    color: 'var(--color-tertiary)',
  },
};

/** In the order of the role picker and of every list of screens in a notice. */
export const SCREEN_ROLES: readonly ScreenRoleInfo[] = Object.values(ROLE_INFO);

/** The end of a sentence that begins "If it stays stuck, ". */
export const RESTART_SCREEN_ADVICE = 'turn the screen off and on again in Settings, under Displays.';

export function roleInfo(role: ScreenRole): ScreenRoleInfo {
  return ROLE_INFO[role];
}

export function roleLabel(role: ScreenRole): string {
  return ROLE_INFO[role].label;
}

export function joinRoleLabels(roles: readonly ScreenRole[]): string {
  return new Intl.ListFormat('en-GB').format(roles.map(roleLabel));
}

export function isCableRole(role: OutputRole): boolean {
  return ROLE_INFO[role].isCabled ?? false;
}

export function defaultOutputName(role: OutputRole): string {
  return ROLE_INFO[role].defaultName ?? roleLabel(role);
}

export function outputDisplayName({ role, customName }: { role: OutputRole; customName?: string }): string {
  return customName?.trim() || defaultOutputName(role);
}

/** The name when the operator chose it, and the empty text when the program did. */
export function keepCustomName(name: string, displayLabel: string, role: OutputRole): string {
  const trimmed = name.trim();
  return trimmed === displayLabel.trim() || trimmed === defaultOutputName(role) ? '' : trimmed;
}
