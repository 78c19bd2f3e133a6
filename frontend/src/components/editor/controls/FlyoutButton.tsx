/*
 * Joins a toolbar button's looks to a flyout's behaviour by splitting the props between the two.
 * The flyout's `ariaLabel` names both the button and the panel.
 */
import { Flyout, type FlyoutProps } from './Flyout';
import { ToolbarIconButton, type ToolbarIconButtonProps } from './ToolbarIconButton';

type Face = Pick<
  ToolbarIconButtonProps,
  'icon' | 'tooltip' | 'label' | 'keepsLabel' | 'readout' | 'dataTour' | 'tone' | 'badge'
>;

/** A toolbar button and the flyout that it opens. */
export function FlyoutButton({
  icon,
  tooltip,
  label,
  keepsLabel,
  readout,
  dataTour,
  tone,
  badge,
  width = 200,
  ...flyout
}: Face & Omit<FlyoutProps, 'trigger'>) {
  const face = {
    icon,
    tooltip,
    label,
    keepsLabel,
    readout,
    dataTour,
    tone,
    badge,
    ariaLabel: flyout.ariaLabel,
  };
  // A width is passed because Flyout would otherwise make the panel as narrow as the button.
  return (
    <Flyout {...flyout} width={width} trigger={(trigger) => <ToolbarIconButton {...face} {...trigger} />} />
  );
}
