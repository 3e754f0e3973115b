import { useRef } from 'react';
import { Button } from '../controls/Button.tsx';
import { AvatarInitials } from '../indicators/AvatarInitials.tsx';

type CommentComposerProps = {
  author: { initials: string; gradient?: string };
  /** What stands in the field at first. */
  draft?: string;
  /** Gets the trimmed text; a promise that fails brings the text back. */
  onPost: (text: string) => void | Promise<unknown>;
};

/** The text lives in the field alone, so that typing draws nothing anew. */
export function CommentComposer({ author, draft, onPost }: CommentComposerProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const post = () => {
    const typed = field.current?.value ?? '';
    const text = typed.trim();
    if (!field.current || !text) return;
    const outcome = onPost(text);
    field.current.value = '';
    // The next one can be typed at once.
    field.current.focus();
    // The screen reports the failure; here only the text must not be lost, nor what was typed since.
    Promise.resolve(outcome).catch(() => {
      if (!field.current) return;
      field.current.value = [typed, field.current.value].filter(Boolean).join('\n');
      field.current.dispatchEvent(new Event('input', { bubbles: true }));
    });
  };
  return (
    <div className="flex items-start gap-2.5">
      <AvatarInitials {...author} size={28} />
      <div className="min-w-0 flex-1 rounded-lg border bg-surface-card p-2 focus-within:border-primary-600 focus-within:shadow-primary">
        <textarea
          ref={field}
          rows={2}
          defaultValue={draft}
          placeholder="Add an internal note or @mention a team member…"
          className="block w-full resize-none border-0 bg-transparent p-1 text-[13px] text-neutral-900 outline-none placeholder:text-neutral-400"
        />
        <div className="flex justify-end">
          <Button variant="primary" size="small" onClick={post}>
            Post
          </Button>
        </div>
      </div>
    </div>
  );
}
