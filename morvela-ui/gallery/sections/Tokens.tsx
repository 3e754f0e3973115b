import { palette, radius, shadow, spacing, typeSizes } from '../../src/theme/tokens.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const Tokens = () => (
  <>
    {Object.entries(palette).map(([scale, shades]) => (
      <Specimen key={scale} name={scale}>
        {Object.entries(shades).map(([shade, value]) => (
          <Sample key={shade} name={`${scale}-${shade}`}>
            <div className="h-10 w-24 rounded-lg border" style={{ background: value }} />
            <code className="text-xs text-neutral-500">{value}</code>
          </Sample>
        ))}
      </Specimen>
    ))}
    <Specimen name="Type">
      {Object.entries(typeSizes).map(([step, [size]]) => (
        <Sample key={step} name={`text-${step}`}>
          <span style={{ fontSize: size }}>{size} px</span>
        </Sample>
      ))}
    </Specimen>
    <Specimen name="Scripts">
      <Sample name="Inter and Noto Sans">
        ₹ 1,25,000 · आयकर विभाग · আয়কর বিভাগ · ਆਮਦਨ ਕਰ · આવકવેરા વિભાગ · ଆୟକର ବିଭାଗ · வருமான வரி · ఆదాయపు పన్ను ·
        ಆದಾಯ ತೆರಿಗೆ · ആദായ നികുതി
      </Sample>
    </Specimen>
    <Specimen name="Spacing">
      {Object.entries(spacing).map(([step, size]) => (
        <Sample key={step} name={step}>
          <div className="h-3 bg-primary-300" style={{ width: size }} />
        </Sample>
      ))}
    </Specimen>
    <Specimen name="Radius and elevation">
      {Object.entries(radius).map(([step, size]) => (
        <Sample key={step} name={`rounded-${step}`}>
          <div className="h-10 w-24 border bg-surface-card" style={{ borderRadius: size }} />
        </Sample>
      ))}
      {Object.entries(shadow).map(([step, value]) => (
        <Sample key={step} name={`shadow-${step}`}>
          <div className="h-10 w-24 rounded-lg bg-surface-card" style={{ boxShadow: value }} />
        </Sample>
      ))}
    </Specimen>
  </>
);

export default Tokens;
