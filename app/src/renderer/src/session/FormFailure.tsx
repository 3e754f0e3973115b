import { CircleAlert } from 'lucide-react';

/** Why the last attempt failed. */
export const FormFailure = ({ message }: { message: string }) =>
  message && (
    <p
      role="alert"
      className="flex gap-2 rounded-lg border border-danger-400/25 bg-danger-400/5 px-3 py-2.5 text-[13px] text-danger-600"
    >
      <CircleAlert size={16} aria-hidden className="mt-0.5 shrink-0" />
      {message}
    </p>
  );
