/*
 * Places a button over the logo of the picture and, while that zone is active, a bar to pick its
 * corner or turn it off. It holds no state: position, corner and activity come in as props, and
 * each choice goes out through setLogo. The same target serves both cases, framing the logo when
 * it is on and marking its place when it is off.
 */
import type { Box } from '@shared/presets/node';
import { Button, cn, FLOATING_PANEL } from '@/components/ui';
import { type LogoCorner, logoCornersFor, type PostSizeId } from '@/utils/sundayPosts/picture/postPicture';

const CORNER_LABELS: Record<LogoCorner, string> = {
  'top-left': 'Logo at the top left',
  'top-right': 'Logo at the top right',
  'bottom-left': 'Logo at the bottom left',
  'bottom-right': 'Logo at the bottom right',
};

/**
 * Reads the corner from its name, so "bottom-left" gives bottom-0.5 and left-0.5. The names must
 * keep the vertical part first and the horizontal part last.
 */
const cornerPlace = (corner: LogoCorner) =>
  cn(corner.startsWith('top') ? 'top-0.5' : 'bottom-0.5', corner.endsWith('left') ? 'left-0.5' : 'right-0.5');

/**
 * A small frame with a dot in the given corner. It is hidden from screen readers because the
 * button around it has the label.
 */
function LogoCornerIcon({ corner }: { corner: LogoCorner }) {
  return (
    <span aria-hidden className="relative block size-5 rounded-xs border border-strong">
      <span className={cn('absolute size-1.5 rounded-[1px] bg-current', cornerPlace(corner))} />
    </span>
  );
}

/**
 * The corner is given even while the logo is off, since the place to mark and the side of the bar
 * depend on it.
 */
interface LogoTargetProps {
  size: PostSizeId;
  corner: LogoCorner;
  isOn: boolean;
  /** In fractions of the picture. */
  box: Box;
  /**
   * Opens the bar and draws the outline. With the logo off and neither this nor the hint set, the
   * button is transparent but can still be reached by keyboard, and it appears on focus.
   */
  isActive: boolean;
  /** Shows where the logo would be, while it is off. */
  isHinted: boolean;
  /** Null takes it off. */
  setLogo(corner: LogoCorner | null): void;
}

/** Lies over the logo, or its place, and lets its corner be chosen. */
export function LogoTarget({ size, corner, isOn, box, isActive, isHinted, setLogo }: LogoTargetProps) {
  // Turns a fraction into CSS, so 0.25 becomes 25% and the target scales with the picture. The
  // button inside has a minimum size and is centred, so a tiny logo still gives an area large
  // enough to hit. Clicking it sets the focus explicitly, because some browsers do not focus a
  // button on click. The bar opens below a top corner and above a bottom one, towards the middle
  // of the picture.
  const percent = (part: number) => `${part * 100}%`;

  return (
    <div
      data-stage-zone="logo"
      className="absolute"
      style={{
        left: percent(box.x),
        top: percent(box.y),
        width: percent(box.width),
        height: percent(box.height),
      }}
    >
      <button
        type="button"
        aria-label={isOn ? 'Logo. Choose where it goes.' : 'Logo is off. Choose a corner to show it.'}
        onClick={(event) => event.currentTarget.focus()}
        className={cn(
          '-translate-1/2 absolute top-1/2 left-1/2 grid size-full min-h-8 min-w-8 place-items-center rounded-sm text-micro font-semibold transition-opacity',
          isActive && 'outline-2 outline-accent outline-offset-2',
          !isOn && 'border border-white/80 border-dashed bg-black/30 text-white',
          !isOn && !isHinted && 'opacity-0 focus-visible:opacity-100',
        )}
      >
        {!isOn && 'Logo'}
      </button>
      {isActive && (
        <div
          role="toolbar"
          aria-label="Logo position"
          data-tour="sundayposts.edit-logo-bar"
          className={cn(
            'absolute z-(--z-raised) flex items-center gap-0.5 p-1 pl-2',
            FLOATING_PANEL,
            corner.startsWith('top') ? 'top-full mt-2' : 'bottom-full mb-2',
            corner.endsWith('left') ? 'left-0' : 'right-0',
          )}
        >
          <span className="mr-1 text-caption text-secondary">Logo</span>
          {logoCornersFor(size).map((choice) => (
            <button
              key={choice}
              type="button"
              aria-label={CORNER_LABELS[choice]}
              aria-pressed={isOn && choice === corner}
              onClick={() => setLogo(choice)}
              className="grid size-7 place-items-center rounded-xs text-secondary hover:bg-hover aria-pressed:bg-accent-soft aria-pressed:text-accent-text"
            >
              <LogoCornerIcon corner={choice} />
            </button>
          ))}
          <span aria-hidden className="mx-1 h-4 border-l" />
          <Button
            variant="ghost"
            size="sm"
            aria-label="Logo off"
            aria-pressed={!isOn}
            onClick={() => setLogo(null)}
            className="aria-pressed:bg-accent-soft aria-pressed:text-accent-text"
          >
            Off
          </Button>
        </div>
      )}
    </div>
  );
}
