export { cn } from './cn';
export { Button, type ButtonProps } from './controls/Button';
export { ConfirmRemoveButton } from './controls/ConfirmRemoveButton';
export { IconButton } from './controls/IconButton';
export { SegmentedControl, type SegmentedOption } from './controls/SegmentedControl';
export { Slider } from './controls/Slider';
export { SnapSlider } from './controls/SnapSlider';
export { type Tab, Tabs } from './controls/Tabs';
export { ToggleSwitch } from './controls/ToggleSwitch';
export { Avatar } from './display/Avatar';
export { CornerBadge } from './display/CornerBadge';
export { cardCaptionClasses } from './display/cardCaptionClasses';
export { CollapsibleSection, Disclosure } from './display/Disclosure';
export { DropdownChevron } from './display/DropdownChevron';
export { Icon, type IconSource } from './display/Icon';
export { PanelHeader } from './display/PanelHeader';
export { Glass, Surface } from './display/Surface';
export { Badge, Heading, Kbd } from './display/Text';
export { AuraBackground } from './effects/AuraBackground';
export { LitButton } from './effects/LitButton';
export { StepTransition } from './effects/StepTransition';
export { FatalErrorScreen } from './feedback/FatalErrorScreen';
export { InlineNotice, STATUS_GLYPH } from './feedback/InlineNotice';
export { loadOnDemand } from './feedback/loadOnDemand';
export {
  DelayedLoadingIndicator,
  EmptyState,
  ErrorState,
  LoadingState,
  Skeleton,
} from './feedback/PanelStates';
export { ProgressBar } from './feedback/ProgressBar';
export { ResourceErrorBoundary } from './feedback/ResourceErrorBoundary';
export { SaveStatusIndicator } from './feedback/SaveStatusIndicator';
export { Spinner } from './feedback/Spinner';
export { WindowDropOverlay } from './feedback/WindowDropOverlay';
export { Checkbox } from './fields/Checkbox';
export { DropdownSelect, type SelectOption } from './fields/DropdownSelect';
export { type RadioChoice, RadioChoiceList } from './fields/RadioChoiceList';
export { FIELD_FRAME, SearchField, TextField } from './fields/TextField';
export { ConfirmDialog } from './layers/ConfirmDialog';
export { restoreFocus, trapTabKey } from './layers/focusTrap';
export { Layer } from './layers/Layer';
export { Modal } from './layers/Modal';
export { FLOATING_PANEL, Popover } from './layers/Popover';
export { TabbedDialog, useDialogCover } from './layers/TabbedDialog';
export { TooltipLayer } from './layers/Tooltip';
export { useClickOutside } from './layers/useClickOutside';
export { useEscapeLayer } from './layers/useEscapeLayer';
export { useLastDefined, usePresence } from './layers/usePresence';
export { ContextMenu, Menu, useContextMenu } from './menus/Menu';
export { MenuHeader, MenuItem, MenuSeparator, menuItemClassName } from './menus/MenuItem';
export type { MenuEntry } from './menus/MenuPanel';
export { OptionMenu } from './menus/OptionMenu';
export { useMenuKeyboardNavigation } from './menus/useMenuKeyboardNavigation';
export { SettingsCard, SettingsPanelStack, SettingsRow, SettingsSection } from './settings/SettingsSection';
