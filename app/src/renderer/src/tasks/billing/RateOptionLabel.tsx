import type { RateOption } from './rateOptions.ts';

export const RateOptionLabel = ({ title, meta }: Pick<RateOption, 'title' | 'meta'>) => (
  <span className="block whitespace-normal">
    <span className="block leading-5">{title}</span>
    <span className="block text-xs leading-4 text-neutral-500">{meta}</span>
  </span>
);
