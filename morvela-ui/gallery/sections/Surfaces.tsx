import Building2 from 'lucide-react/icons/building-2';
import {
  Avatar,
  BaseLayout,
  Button,
  Card,
  ErrorState,
  GridRoot,
  InfoGrid,
  ProgressBar,
  Skeleton,
  Spinner,
  Tag,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const Cell = ({ children }: { children: string }) => (
  <div className="border-r border-b border-border-default p-3">{children}</div>
);

const Surfaces = () => (
  <>
    <Specimen name="Card">
      <Sample name="children" className="w-72">
        <Card>Body padding 20 px</Card>
      </Sample>
      <Sample name="title, extra" className="w-72">
        <Card title="Return due" extra={<Button variant="link">Open</Button>}>
          GSTR-3B for April
        </Card>
      </Sample>
    </Specimen>
    <Specimen name="InfoGrid" stacked>
      <InfoGrid>
        <Cell>PAN</Cell>
        <Cell>GSTIN</Cell>
        <Cell>TAN</Cell>
        <Cell>City</Cell>
      </InfoGrid>
    </Specimen>
    <Specimen name="Avatar">
      {(['xs', 'sm', 'md', 'lg', 28] as const).map(size => (
        <Sample key={size} name={`size=${size}`}>
          <Avatar size={size}>AR</Avatar>
        </Sample>
      ))}
      <Sample name='icon, shape="square"'>
        <Avatar icon={<Building2 size={16} aria-hidden />} shape="square" />
      </Sample>
      <Sample name="overlapping">
        <div className="flex -space-x-2">
          <Avatar>AR</Avatar>
          <Avatar>SK</Avatar>
          <Avatar>MJ</Avatar>
        </div>
      </Sample>
    </Specimen>
    <Specimen name="Tag">
      <Sample name="children">
        <Tag>GST</Tag>
      </Sample>
      <Sample name="closable">
        <Tag closable>Income tax</Tag>
      </Sample>
    </Specimen>
    <Specimen name="ProgressBar">
      {[0, 45, 100].map(percent => (
        <Sample key={percent} name={`percent={${percent}}`} className="w-56">
          <ProgressBar aria-label={`${percent} percent`} percent={percent} />
        </Sample>
      ))}
      <Sample name='status="exception"' className="w-56">
        <ProgressBar aria-label="Failed" percent={60} status="exception" />
      </Sample>
    </Specimen>
    <Specimen name="Spinner and Skeleton">
      <Sample name='Spinner size="small"'>
        <Spinner size="small" />
      </Sample>
      <Sample name="Spinner">
        <Spinner />
      </Sample>
      <Sample name='Spinner size="large"'>
        <Spinner size="large" />
      </Sample>
      <Sample name="Skeleton avatar" className="w-72">
        <Skeleton avatar active paragraph={{ rows: 2 }} />
      </Sample>
    </Specimen>
    <Specimen name="ErrorState">
      <Sample name="title, description, onRetry" className="w-96">
        <ErrorState
          title="Could not load the tasks"
          description="Check your connection and try again."
          onRetry={() => {}}
        />
      </Sample>
      <Sample name="title" className="w-96">
        <ErrorState title="Could not load the client" />
      </Sample>
    </Specimen>
    <Specimen name="GridRoot" stacked>
      <GridRoot gutter={16}>
        <GridRoot.Col span={8}>
          <Card>span 8</Card>
        </GridRoot.Col>
        <GridRoot.Col span={16}>
          <Card>span 16</Card>
        </GridRoot.Col>
      </GridRoot>
    </Specimen>
    <Specimen name="BaseLayout" stacked>
      <BaseLayout className="min-h-60">
        <BaseLayout.Sider>Sider</BaseLayout.Sider>
        <BaseLayout className="min-h-0">
          <BaseLayout.Header>Header</BaseLayout.Header>
          <BaseLayout.Content>Content</BaseLayout.Content>
        </BaseLayout>
      </BaseLayout>
    </Specimen>
  </>
);

export default Surfaces;
