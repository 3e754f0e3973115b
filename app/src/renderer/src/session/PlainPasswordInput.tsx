import { Eye, EyeOff } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { PlainInput } from './PlainInput.tsx';

export const PlainPasswordInput = (props: ComponentProps<'input'>) => {
  const [isShown, setIsShown] = useState(false);
  const Icon = isShown ? EyeOff : Eye;
  return (
    <span className="relative block">
      <PlainInput {...props} type={isShown ? 'text' : 'password'} className="pr-11" />
      <button
        type="button"
        aria-label={isShown ? 'Hide password' : 'Show password'}
        className="absolute inset-y-0 right-0 grid w-11 cursor-pointer place-items-center rounded-lg text-neutral-400 hover:text-neutral-700 focus-visible:outline-2 focus-visible:-outline-offset-4 focus-visible:outline-primary-600"
        onClick={() => setIsShown(!isShown)}
      >
        <Icon size={16} aria-hidden />
      </button>
    </span>
  );
};
