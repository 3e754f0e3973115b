import Check from 'lucide-react/icons/check';
import Lock from 'lucide-react/icons/lock';
import Users from 'lucide-react/icons/users';
import { useState } from 'react';
import {
  AvatarInitials,
  CommentSection,
  DataTable,
  KanbanBoard,
  KanbanCard,
  MessageListItem,
  PlainTable,
  StatusPill,
  TaskRow,
  Timeline,
  dotBg,
  dotClass,
  type KanbanColumn,
  type SectionComment,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
const nothing = () => undefined;
const accents = Object.keys(dotClass) as (keyof typeof dotClass)[];
const markers = Object.keys(dotBg) as (keyof typeof dotBg)[];

type Client = { id: number; name: string; city: string; openTasks: number };
const clientRows = (count: number): Client[] =>
  upTo(count).map(id => ({ id, name: `Client ${id}`, city: 'Pune', openTasks: id % 7 }));
const clientColumns = [
  { title: 'Client', dataIndex: 'name', sorter: (a: Client, b: Client) => a.id - b.id },
  { title: 'City', dataIndex: 'city' },
  { title: 'Open tasks', dataIndex: 'openTasks', width: 120 },
  {
    title: 'Status',
    key: 'status',
    render: () => (
      <StatusPill size="sm" status="success">
        Active
      </StatusPill>
    ),
  },
];
const fewClients = clientRows(24);
const manyClients = clientRows(100_000);

const card = (number: number) => (
  <KanbanCard
    key={number}
    tags={[
      { label: 'High', intent: 'attention' },
      { label: 'GST', intent: 'neutral' },
    ]}
    title={`GSTR-3B for client ${number}`}
    subtitle="Sharma Textiles"
    footerLeft="Mar 31"
    footerRight={<AvatarInitials initials="AR" size={28} />}
    onClick={nothing}
  />
);
const columns: KanbanColumn[] = accents.map((accent, index) => ({
  key: accent,
  title: `accent ${accent}`,
  accent,
  count: index === 0 ? 5000 : index - 1,
  cards: upTo(index === 0 ? 5000 : index - 1).map(card),
}));

const events = markers.map(variant => ({
  content: `variant ${variant}`,
  time: '2 hours ago',
  variant,
  icon: variant === 'success' ? <Check /> : undefined,
}));

const comments = (count: number): SectionComment[] =>
  upTo(count).map(number => ({
    id: String(number),
    author: 'Asha Rao',
    time: '10:42',
    text: `Comment ${number}\nwith a second line`,
    avatar: { initials: 'AR' },
  }));

const Comments = ({ readOnly = false }) => {
  const [posted, setPosted] = useState<SectionComment[]>([]);
  const notes = [...comments(23), ...posted];
  return (
    <CommentSection
      className="rounded-lg border bg-surface-card p-4"
      tabs={[
        {
          key: 'internal',
          label: 'Internal',
          icon: <Lock size={13} />,
          count: notes.length,
          comments: notes,
          banner: { tone: 'internal', text: 'Seen by your firm only' },
        },
        {
          key: 'client',
          label: 'Client',
          icon: <Users size={13} />,
          count: 2,
          comments: comments(2),
          banner: { tone: 'client', text: 'Seen by the client as well' },
        },
      ]}
      currentUser={{ initials: 'AR' }}
      pageSize={3}
      readOnly={readOnly}
      onPost={async (_tab, text) => {
        if (text === 'fail') throw new Error('Not posted');
        const id = crypto.randomUUID();
        setPosted([...posted, { id, author: 'You', time: 'now', text, avatar: { initials: 'AR' } }]);
      }}
    />
  );
};

const Lists = () => (
  <>
    <Specimen name="DataTable" stacked>
      <DataTable rowKey="id" columns={clientColumns} dataSource={fewClients} />
      <Sample name='size="small" pagination={false}'>
        <DataTable
          rowKey="id"
          size="small"
          columns={clientColumns}
          dataSource={fewClients.slice(0, 3)}
          pagination={false}
        />
      </Sample>
      <Sample name="without rows">
        <DataTable rowKey="id" columns={clientColumns} dataSource={[]} />
      </Sample>
      <Sample name="100,000 rows on one page">
        <DataTable
          rowKey="id"
          columns={clientColumns}
          dataSource={manyClients}
          pagination={false}
          scroll={{ y: 300 }}
        />
      </Sample>
    </Specimen>
    <Specimen name="PlainTable" stacked>
      <PlainTable
        columns={[
          { key: 'name', head: { children: 'Name' }, cell: ({ name }) => name },
          { key: 'group', head: { children: 'Group' }, cell: ({ group }) => group, isSorted: true },
        ]}
        rows={[
          { id: '1', name: 'Arihant Diagnostics', group: 'Arihant promoters' },
          { id: '2', name: 'Kaveri Spices', group: 'Raman family' },
        ]}
        onRow={({ id }) => ({ className: id === '2' ? 'is-selected' : undefined })}
      />
    </Specimen>
    <Specimen name="KanbanBoard" stacked>
      <KanbanBoard columns={columns} className="h-[420px]" />
    </Specimen>
    <Specimen name="TaskRow" stacked>
      <div className="rounded-lg border bg-surface-card">
        <TaskRow title="GSTR-3B" meta="Due today" priority="critical" onClick={nothing} />
        <TaskRow title="Tax audit" meta="Due on 30 Sep" priority="high" assignee={{ initials: 'AR' }} />
        <TaskRow title="Advance tax" priority="medium" badgeLabel="own label" />
        <TaskRow title={'A title that is cut when it is too long '.repeat(6)} priority="low" />
      </div>
    </Specimen>
    <Specimen name="Timeline">
      <Sample name="default" className="w-72">
        <Timeline items={events} />
      </Sample>
      <Sample name="compact" className="w-72">
        <Timeline items={events} variant="compact" />
      </Sample>
      <Sample name="pageSize={2}" className="w-72">
        <Timeline items={events} variant="compact" pageSize={2} />
      </Sample>
    </Specimen>
    <Specimen name="CommentSection">
      <Sample name="with a composer" className="w-full max-w-lg">
        <Comments />
      </Sample>
      <Sample name="readOnly" className="w-full max-w-sm">
        <Comments readOnly />
      </Sample>
    </Specimen>
    <Specimen name="MessageListItem">
      <Sample name="normal" className="w-96">
        <div className="border bg-surface-card">
          <MessageListItem
            sender="Vikram Shah"
            preview="Please find the purchase register for March attached, with the two invoices that were missing."
            time="10:42"
            unread
            count={3}
            source={{ kind: 'email', label: 'AI (Email)' }}
            taskNumber="T-1042"
            aiTag={{ label: 'Urgent', intent: 'critical' }}
            onClick={nothing}
          />
          <MessageListItem
            active
            sender="Meera Iyer"
            preview="Thank you"
            time="Yesterday"
            source={{ kind: 'whatsapp', label: 'WhatsApp' }}
            onClick={nothing}
          />
          <MessageListItem sender="Portal" preview="No footer" time="Mon" />
        </div>
      </Sample>
      <Sample name="compact" className="w-96">
        <div className="border bg-surface-card">
          <MessageListItem
            compact
            sender="Vikram Shah"
            subject="Purchase register"
            preview="Please find the register for March attached"
            time="10:42"
            unread
            hideSource
            source={{ kind: 'email', label: 'Email' }}
            aiTag={{ label: 'Query', intent: 'medium' }}
            onClick={nothing}
          />
          <MessageListItem compact active sender="Meera Iyer" subject="Subject alone" preview="" time="Mon" />
        </div>
      </Sample>
    </Specimen>
  </>
);

export default Lists;
