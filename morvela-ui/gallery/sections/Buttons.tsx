import Plus from 'lucide-react/icons/plus';
import { Button, variantMap, type ButtonVariant } from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const variants = Object.keys(variantMap) as ButtonVariant[];
const icon = <Plus size={14} aria-hidden />;

const Buttons = () => (
  <>
    {variants.map(variant => (
      <Specimen key={variant} name={`Button variant="${variant}"`}>
        <Sample dark={variant === 'ai' || variant === 'white'}>
          <div className="flex flex-wrap items-center gap-3">
            <Button variant={variant}>Save changes</Button>
            <Button variant={variant} icon={icon}>
              icon
            </Button>
            <Button variant={variant} icon={icon} aria-label={`Add (${variant})`} />
            <Button variant={variant} size="small">
              size="small"
            </Button>
            <Button variant={variant} danger>
              danger
            </Button>
            <Button variant={variant} loading>
              loading
            </Button>
            <Button variant={variant} disabled>
              disabled
            </Button>
          </div>
        </Sample>
      </Specimen>
    ))}
    <Specimen name="Button block" stacked>
      <Button variant="primary" block>
        block
      </Button>
    </Specimen>
  </>
);

export default Buttons;
