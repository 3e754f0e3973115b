import {
  AvatarInitials,
  PriorityDot,
  RiskScore,
  SourceChip,
  StatusPill,
  sourceConfig,
  statusColors,
  type MessageSourceKind,
  type StatusTone,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const tones = Object.keys(statusColors) as StatusTone[];
const kinds = Object.keys(sourceConfig) as MessageSourceKind[];
const levels = ['critical', 'high', 'medium', 'low'] as const;

const Indicators = () => (
  <>
    <Specimen name="StatusPill">
      {tones.map(tone => (
        <Sample key={tone} name={tone}>
          <div className="flex items-center gap-2">
            <StatusPill status={tone}>md</StatusPill>
            <StatusPill status={tone} size="sm">
              sm
            </StatusPill>
            <StatusPill status={tone} size="sm" dot>
              dot
            </StatusPill>
          </div>
        </Sample>
      ))}
    </Specimen>
    <Specimen name="SourceChip">
      {kinds.map(kind => (
        <SourceChip key={kind} kind={kind} label={kind} />
      ))}
      <SourceChip kind="email" label="AI (email)" />
    </Specimen>
    <Specimen name="PriorityDot">
      {levels.map(level => (
        <PriorityDot key={level} level={level} />
      ))}
      <PriorityDot level="high" label="own label" />
      <Sample name="showLabel={false}">
        <PriorityDot level="critical" showLabel={false} />
      </Sample>
    </Specimen>
    <Specimen name="RiskScore">
      <RiskScore level="high" value="82 / 100" />
      <RiskScore level="med" value="54 / 100" />
      <RiskScore level="low" value="12 / 100" />
    </Specimen>
    <Specimen name="AvatarInitials">
      {[16, 20, 26, 28, 32, 60].map(size => (
        <Sample key={size} name={`size={${size}}`}>
          <AvatarInitials initials="AR" size={size} />
        </Sample>
      ))}
      <Sample name='shape="square"'>
        <AvatarInitials initials="AR" size={32} shape="square" />
      </Sample>
    </Specimen>
  </>
);

export default Indicators;
