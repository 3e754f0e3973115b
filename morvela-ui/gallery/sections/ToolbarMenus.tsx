import Eye from 'lucide-react/icons/eye';
import Filter from 'lucide-react/icons/list-filter';
import { useState } from 'react';
import {
  ToolbarMenu,
  ToolbarMenuClearButton,
  ToolbarMenuItem,
  ToolbarMenuTrigger,
  ToolbarSelectMenu,
  ToolbarToggleButton,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const filter = <Filter aria-hidden />;
const sources = ['E-mail', 'WhatsApp', 'Government notice'];
const categories = Array.from({ length: 40 }, (_, index) => ({
  value: `${index + 1}`,
  label: `Category ${index + 1}`,
}));

const SeveralChoices = () => {
  const [open, setOpen] = useState(false);
  const [chosen, setChosen] = useState<string[]>(['WhatsApp']);
  const toggle = (source: string) =>
    setChosen(chosen.includes(source) ? chosen.filter(one => one !== source) : [...chosen, source]);
  const menu = (
    <div role="menu" className="flex flex-col">
      {sources.map(source => (
        <ToolbarMenuItem
          key={source}
          label={source}
          selected={chosen.includes(source)}
          onClick={() => toggle(source)}
        />
      ))}
      {chosen.length > 0 && <ToolbarMenuClearButton label="Clear" onClick={() => setChosen([])} />}
    </div>
  );
  return (
    <ToolbarMenu open={open} onOpenChange={setOpen} content={menu}>
      <ToolbarMenuTrigger
        icon={filter}
        label="Source"
        value={chosen.length > 0 ? String(chosen.length) : undefined}
        active={chosen.length > 0}
        open={open}
      />
    </ToolbarMenu>
  );
};

type OneChoiceProps = { placeholder?: string; options: typeof categories; initial?: string };

const OneChoice = ({ placeholder = 'Category', options, initial }: OneChoiceProps) => {
  const [value, setValue] = useState(initial);
  return (
    <ToolbarSelectMenu
      icon={filter}
      placeholder={placeholder}
      value={value}
      options={options}
      onChange={setValue}
      clearLabel="Clear"
    />
  );
};

const Toggle = () => {
  const [isOn, setIsOn] = useState(false);
  return (
    <ToolbarToggleButton
      icon={<Eye aria-hidden />}
      label="Following"
      active={isOn}
      onClick={() => setIsOn(!isOn)}
    />
  );
};

const ToolbarMenus = () => (
  <Specimen name="Toolbar menus">
    <Sample name="ToolbarMenu with several choices">
      <SeveralChoices />
    </Sample>
    <Sample name="ToolbarSelectMenu">
      <OneChoice placeholder="Choose a category" options={categories} />
    </Sample>
    <Sample name="ToolbarSelectMenu value">
      <OneChoice options={categories} initial="3" />
    </Sample>
    <Sample name="ToolbarSelectMenu options={[]}">
      <OneChoice options={[]} />
    </Sample>
    <Sample name="ToolbarToggleButton">
      <Toggle />
    </Sample>
    <Sample name="ToolbarMenuTrigger disabled">
      <ToolbarMenuTrigger icon={filter} label="Group by" active={false} open={false} disabled />
    </Sample>
  </Specimen>
);

export default ToolbarMenus;
