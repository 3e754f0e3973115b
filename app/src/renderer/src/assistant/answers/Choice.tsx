import { Button } from '@morvela/ui';
import type { RadioSelection } from './radioSelection.ts';

type Props = RadioSelection & { onAsk: (text: string) => void };

/** A question back: the option that is pressed becomes the next question. */
export const Choice = ({ message, options, onAsk }: Props) => (
  <>
    {message && <p className="text-[13px] leading-5 wrap-anywhere">{message}</p>}
    {options.map(option => (
      <Button
        key={option}
        size="small"
        onClick={() => onAsk(option)}
        className="h-auto min-h-8 justify-start py-1 text-left wrap-anywhere whitespace-normal"
      >
        {option}
      </Button>
    ))}
  </>
);
