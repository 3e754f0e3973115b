// Controls that need nothing beyond the theme.
export {
  Checkbox,
  Dropdown,
  Modal,
  Popover,
  Progress as ProgressBar,
  Radio,
  Skeleton,
  Spin as Spinner,
  Switch,
  Tooltip,
} from 'antd';
export { Avatar, type AvatarProps } from './controls/Avatar.tsx';
export { BaseLayout } from './controls/BaseLayout.tsx';
export { Button, variantMap, type ButtonProps, type ButtonVariant } from './controls/Button.tsx';
export { Card, type CardProps } from './controls/Card.tsx';
export { DatePicker, type DatePickerProps } from './controls/DatePicker.tsx';
export { ErrorState, type ErrorStateProps } from './controls/ErrorState.tsx';
export { GridRoot } from './controls/GridRoot.tsx';
export { InfoGrid, type InfoGridProps } from './controls/InfoGrid.tsx';
export { Input, type InputProps } from './controls/Input.tsx';
export { InputNumber, type InputNumberProps } from './controls/InputNumber.tsx';
export { InputPassword, type InputPasswordProps } from './controls/InputPassword.tsx';
export { InputTextArea, type InputTextAreaProps } from './controls/InputTextArea.tsx';
export { Menu, type MenuProps } from './controls/Menu.tsx';
export { RadioGroup } from './controls/RadioGroup.ts';
export { RangePicker, type RangePickerProps } from './controls/RangePicker.tsx';
export { Select, type SelectProps } from './controls/Select.tsx';
export { Tag, type TagProps } from './controls/Tag.tsx';
export { cn } from './theme/cn.ts';
export { gridCols } from './theme/gridCols.ts';
export { morvelaColors } from './theme/morvelaColors.ts';
export { morvelaLayout } from './theme/morvelaLayout.ts';
export { morvelaTheme } from './theme/morvelaTheme.ts';
export { ThemeProvider } from './theme/ThemeProvider.tsx';
export * from './theme/tones.ts';
export { ToolbarMenu, type ToolbarMenuProps } from './toolbar/ToolbarMenu.tsx';
export {
  ToolbarMenuClearButton,
  type ToolbarMenuClearButtonProps,
} from './toolbar/ToolbarMenuClearButton.tsx';
export { ToolbarMenuItem, type ToolbarMenuItemProps } from './toolbar/ToolbarMenuItem.tsx';
export { ToolbarMenuTrigger, type ToolbarMenuTriggerProps } from './toolbar/ToolbarMenuTrigger.tsx';
export { ToolbarSelectMenu, type ToolbarSelectMenuProps } from './toolbar/ToolbarSelectMenu.tsx';
export { ToolbarToggleButton, type ToolbarToggleButtonProps } from './toolbar/ToolbarToggleButton.tsx';
export { triggerClass } from './toolbar/triggerClass.ts';
