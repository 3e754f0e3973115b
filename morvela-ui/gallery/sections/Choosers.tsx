import CalendarDays from 'lucide-react/icons/calendar-days';
import Columns3 from 'lucide-react/icons/columns-3';
import Filter from 'lucide-react/icons/filter';
import List from 'lucide-react/icons/list';
import { useState } from 'react';
import { Breadcrumb, FilterChip, SearchBar, Tabs, ViewToggle } from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const tabs = [
  { key: 'open', label: 'Open', badge: 12 },
  { key: 'review', label: 'In review', badge: 0 },
  { key: 'closed', label: 'Closed', icon: <List size={14} /> },
];
const views = [
  { key: 'list', label: 'List', icon: <List size={14} /> },
  { key: 'board', label: 'Board', icon: <Columns3 size={14} /> },
  { key: 'calendar', label: 'Calendar', icon: <CalendarDays size={14} /> },
];

const Choosers = () => {
  const [tab, setTab] = useState('open');
  const [view, setView] = useState('list');
  const [text, setText] = useState('Sharma');
  const [isOn, setIsOn] = useState(false);
  const [isFiltered, setIsFiltered] = useState(true);
  return (
    <>
      <Specimen name="Tabs">
        <Sample name="underline">
          <Tabs items={tabs} activeKey={tab} onChange={setTab} />
        </Sample>
        <Sample name="pill">
          <Tabs items={tabs} activeKey={tab} onChange={setTab} variant="pill" />
        </Sample>
      </Specimen>
      <Specimen name="ViewToggle">
        <ViewToggle options={views} value={view} onChange={setView} />
      </Specimen>
      <Specimen name="FilterChip">
        <Sample name="onClick">
          <FilterChip label="Overdue" active={isOn} onClick={() => setIsOn(!isOn)} />
        </Sample>
        <Sample name="icon">
          <FilterChip label="Department" icon={<Filter />} />
        </Sample>
        <Sample name="active onClear">
          <FilterChip
            label="GST"
            active={isFiltered}
            onClick={() => setIsFiltered(true)}
            onClear={() => setIsFiltered(false)}
          />
        </Sample>
      </Specimen>
      <Specimen name="SearchBar">
        <Sample name="value">
          <SearchBar value={text} onChange={setText} />
        </Sample>
        <Sample name="width={280} placeholder">
          <SearchBar value="" onChange={setText} width={280} placeholder="Search clients…" />
        </Sample>
      </Specimen>
      <Specimen name="Breadcrumb">
        <Breadcrumb
          items={[
            { label: 'Clients', onClick: () => setText('') },
            { label: 'Sharma Textiles' },
            { label: 'GSTR-3B for March' },
          ]}
        />
        <Breadcrumb items={[{ label: 'Clients' }]} />
      </Specimen>
    </>
  );
};

export default Choosers;
