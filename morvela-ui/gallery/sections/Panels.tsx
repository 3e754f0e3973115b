import IndianRupee from 'lucide-react/icons/indian-rupee';
import {
  AiInsightBox,
  Alert,
  Button,
  Empty,
  InfoGrid,
  InfoRow,
  MetricCard,
  TONES,
  iconToneClass,
  toneClass,
  valueToneClass,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const keysOf = <Key extends string>(record: Record<Key, unknown>) => Object.keys(record) as Key[];
const alertTypes = keysOf(TONES);
const iconTones = keysOf(iconToneClass);
const grid = 'grid gap-4 sm:grid-cols-2 lg:grid-cols-4';

const Panels = () => (
  <>
    <Specimen name="MetricCard" stacked>
      <div className={grid}>
        {keysOf(valueToneClass).map((tone, index) => (
          <MetricCard
            key={tone}
            title={`valueTone ${tone}`}
            value="₹4,52,000"
            valueTone={tone}
            icon={<IndianRupee />}
            iconTone={iconTones[index % iconTones.length]}
            subtitle="subtitle"
          />
        ))}
        <MetricCard title="trend up" value={18} trend="up" trendValue="+4 this week" />
        <MetricCard title="trend down" value={18} trend="down" trendValue="-4 this week" />
        <MetricCard title="trend neutral" value={18} trend="neutral" trendValue="as last week" />
        <MetricCard
          title="bars 3, 1, 2, 4"
          value={10}
          bars={[
            { tone: 'critical', weight: 3 },
            { tone: 'high', weight: 1 },
            { tone: 'medium', weight: 2 },
            { tone: 'low', weight: 4 },
          ]}
        />
        <MetricCard
          divided
          title="divided, with a long title"
          value={7}
          icon={<IndianRupee />}
          iconTone="primary"
          subtitle="subtitle"
        />
      </div>
    </Specimen>
    <Specimen name="InfoRow" stacked>
      <div className={grid}>
        {keysOf(toneClass).map(tone => (
          <InfoRow key={tone} label={`tone ${tone}`} value="Filed on time" tone={tone} />
        ))}
        <InfoRow label="mono" value="27AAPFU0939F1ZV" mono />
        <InfoRow label="long value" value={'https://example.org/'.padEnd(90, 'notice-of-assessment/')} />
      </div>
    </Specimen>
    <Specimen name="InfoRow bare, in an InfoGrid" stacked>
      <InfoGrid>
        <InfoRow bare label="PAN" value="AAPFU0939F" mono />
        <InfoRow bare label="GSTIN" value="27AAPFU0939F1ZV" mono />
        <InfoRow bare label="Status" value="Overdue" tone="danger" />
        <InfoRow bare span={2} label="span 2" value="14, Residency Road, Bengaluru" />
        <InfoRow bare label="Since" value="2014" />
        <InfoRow bare span={3} label="span 3" value="Quarterly returns, audit and notices" />
      </InfoGrid>
    </Specimen>
    <Specimen name="AiInsightBox" stacked>
      <AiInsightBox title="info">Returns were filed on time in the last four quarters.</AiInsightBox>
      <AiInsightBox title="warning" variant="warning">
        Two notices are open, one for more than 30 days.
      </AiInsightBox>
    </Specimen>
    <Specimen name="Alert" stacked>
      {alertTypes.map(type => (
        <Alert key={type} type={type} message={`type ${type}`} />
      ))}
      <Alert
        type="warning"
        message="message and description"
        description={
          <p>
            A description with <strong>strong text</strong>.
          </p>
        }
        closable
        action={<Button size="small">action</Button>}
      />
      <Alert type="error" description="description alone" showIcon={false} />
    </Specimen>
    <Specimen name="Empty">
      <Sample name="image">
        <Empty description="Nothing here yet" image={Empty.PRESENTED_IMAGE_SIMPLE} />
      </Sample>
      <Sample name="children">
        <Empty description="No client matches">
          <Button size="small">Show all clients</Button>
        </Empty>
      </Sample>
    </Specimen>
  </>
);

export default Panels;
