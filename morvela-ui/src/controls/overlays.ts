export { Drawer, Dropdown, Menu, Popover, Skeleton, Tooltip } from 'antd';
export { ThemeProvider } from '../theme/ThemeProvider.tsx';
