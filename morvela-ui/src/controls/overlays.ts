export { Dropdown, Menu, Popover, Skeleton, Tooltip } from 'antd';
