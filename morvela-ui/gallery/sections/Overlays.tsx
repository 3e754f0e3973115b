import Settings from 'lucide-react/icons/settings';
import UserRound from 'lucide-react/icons/user-round';
import { useState } from 'react';
import { Button, Dropdown, Menu, Modal, Popover, Tooltip } from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const items = [
  { key: 'profile', label: 'Firm profile', icon: <UserRound size={16} aria-hidden /> },
  { key: 'settings', label: 'Preferences', icon: <Settings size={16} aria-hidden /> },
  { key: 'closed', label: 'Disabled', disabled: true },
];

const ModalSample = () => {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  return (
    <>
      <Button onClick={() => setIsOpen(true)}>Open the dialog</Button>
      <Modal title="Return for rework" open={isOpen} onOk={close} onCancel={close} okText="Return">
        The task goes back to its assignee.
      </Modal>
    </>
  );
};

const Overlays = () => (
  <>
    <Specimen name="Menu">
      <Sample name="selectedKeys" className="w-60">
        <Menu aria-label="Settings" items={items} defaultSelectedKeys={['profile']} />
      </Sample>
      <Sample name='mode="inline"' className="w-60">
        <Menu aria-label="More settings" mode="inline" items={items} defaultSelectedKeys={['settings']} />
      </Sample>
    </Specimen>
    <Specimen name="Modal, Popover, Dropdown and Tooltip">
      <Sample name="Modal">
        <ModalSample />
      </Sample>
      <Sample name='Popover trigger="click"'>
        <Popover trigger="click" title="Due date" content="20 May, in three days">
          <Button>Click</Button>
        </Popover>
      </Sample>
      <Sample name="Dropdown menu">
        <Dropdown menu={{ items }} trigger={['click']}>
          <Button>Click</Button>
        </Dropdown>
      </Sample>
      <Sample name="Tooltip title">
        <Tooltip title="Opens the client's profile">
          <Button>Point or focus</Button>
        </Tooltip>
      </Sample>
    </Specimen>
  </>
);

export default Overlays;
