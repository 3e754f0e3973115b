import { useEffect, useEffectEvent } from 'react';
import type { FieldValues, Path, UseFormReturn } from 'react-hook-form';

/** Looks at refused fields again with every change: a rule between two fields may be met by either of them. */
export const useRecheck = <Values extends FieldValues>({
  formState: { errors },
  subscribe,
  trigger,
}: UseFormReturn<Values>) => {
  const recheck = useEffectEvent(() => {
    const refused = Object.keys(errors) as Path<Values>[];
    if (refused.length > 0) void trigger(refused);
  });
  useEffect(() => subscribe({ formState: { values: true }, callback: () => recheck() }), [subscribe]);
};
