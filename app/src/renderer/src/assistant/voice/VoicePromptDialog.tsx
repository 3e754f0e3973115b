import { Button, cn } from '@morvela/ui';
import { ArrowUp, Mic, Square, X, Zap } from 'lucide-react';
import { type RefObject, type SubmitEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { PanelButton } from '../PanelButton.tsx';
import { SpaceHint } from './SpaceHint.tsx';
import './voice.css';

const WAVE_HEIGHTS = [6, 8, 11, 15, 12, 20, 26, 18, 33, 26, 38, 44, 35, 27, 34, 23, 29, 19, 23, 15, 11, 8, 6];
const TITLE_ID = 'kiru-voice-prompt-title';

type Props = {
  /** Somebody speaks, or waits for what they said; otherwise they look over their question. */
  active: boolean;
  /** The microphone is open. */
  listening: boolean;
  holdingSpace: boolean;
  autoSend?: boolean;
  /** From 0 to 100. */
  audioLevel: number;
  status: string;
  error: string | null;
  text: string;
  /** The assistant can't take a question now. */
  busy: boolean;
  onChange: (text: string) => void;
  onDismiss: () => void;
  onRetry: () => void;
  onFinish: () => void;
  onSubmit: () => void;
};

/** A question that is spoken while the assistant's panel is closed. */
export const VoicePromptDialog = (props: Props) => {
  const { active, status, error, busy, onDismiss } = props;
  const dialog = useRef<HTMLDialogElement>(null);
  const closeButton = useRef<HTMLButtonElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  useEffect(() => {
    const shown = dialog.current!;
    shown.showModal();
    return () => shown.close();
  }, []);
  useEffect(() => (active ? closeButton : field).current?.focus(), [active]);

  const statusLine =
    error ?? (active ? status : busy ? 'KIRU is answering another question…' : 'Review your question');
  return (
    <dialog
      ref={dialog}
      aria-labelledby={TITLE_ID}
      onCancel={event => {
        event.preventDefault();
        onDismiss();
      }}
      className="top-auto mx-auto mb-6 max-h-[calc(100vh-3rem)] w-[min(26rem,calc(100vw-2rem))] overflow-y-auto rounded-2xl border bg-surface-card p-4 text-neutral-900 shadow-lg backdrop:bg-transparent transition duration-180 starting:translate-y-1.5 starting:opacity-0"
    >
      <header className="flex items-center gap-2.5">
        <span className="grid size-8 shrink-0 place-items-center rounded-lg bg-primary-600 text-white">
          <Zap size={16} className="fill-current" aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <h2 id={TITLE_ID} className="text-base leading-4 font-semibold">
            KIRU
          </h2>
          <output className={cn('mt-1 block text-sm', error ? 'text-warning-600' : 'text-neutral-500')}>
            {statusLine}
          </output>
        </div>
        <PanelButton ref={closeButton} label="Close voice prompt" onClick={onDismiss}>
          <X size={16} aria-hidden />
        </PanelButton>
      </header>
      {active ? <Speaking {...props} /> : <Review {...props} field={field} />}
    </dialog>
  );
};

const Speaking = ({ listening, holdingSpace, autoSend = false, audioLevel, text, onFinish }: Props) => {
  const transcript = useRef<HTMLFieldSetElement>(null);
  useLayoutEffect(() => {
    transcript.current!.scrollTop = transcript.current!.scrollHeight;
  });
  const scale = listening ? 0.16 + 0.84 * Math.sqrt(audioLevel / 100) : 0.12;
  return (
    <>
      <div aria-hidden className="relative my-4 flex h-12 items-center justify-center gap-1">
        {listening && (
          <span className="absolute inset-x-16 inset-y-1 rounded-full bg-primary-200 blur-xl animate-[kiru-voice-glow_2s_ease-in-out_infinite_alternate]" />
        )}
        {WAVE_HEIGHTS.map((height, index) => (
          <span
            // oxlint-disable-next-line react/no-array-index-key -- the bars never change places
            key={index}
            style={{ height, transform: `scaleY(${scale})` }}
            className="relative w-1 rounded-full bg-primary-600 transition-transform duration-100"
          />
        ))}
      </div>
      <fieldset
        ref={transcript}
        aria-label="Live transcript"
        className={cn(
          'block max-h-28 overflow-y-auto text-sm wrap-anywhere whitespace-pre-wrap',
          !text && 'text-neutral-500',
        )}
      >
        {text || 'Your transcript will appear here…'}
      </fieldset>
      {listening && (
        <div className="mt-3 flex justify-center text-sm text-neutral-500">
          {holdingSpace ? (
            <SpaceHint before="Release" after={autoSend ? 'to send' : 'to review'} />
          ) : (
            <Button
              icon={<Square size={12} className="fill-current" aria-hidden />}
              aria-label={autoSend ? 'Finish and send' : 'Finish recording'}
              onClick={onFinish}
            >
              {autoSend ? 'Finish and send' : 'Finish'}
            </Button>
          )}
        </div>
      )}
    </>
  );
};

const Review = ({
  busy,
  text,
  onChange,
  onRetry,
  onSubmit,
  field,
}: Props & { field: RefObject<HTMLTextAreaElement | null> }) => {
  const canSend = !busy && text.trim() !== '';
  const submit = (event: SubmitEvent) => {
    event.preventDefault();
    if (canSend) onSubmit();
  };
  return (
    <form onSubmit={submit} className="mt-3">
      <textarea
        ref={field}
        rows={2}
        aria-label="Question for KIRU"
        placeholder="Ask KIRU…"
        value={text}
        onChange={event => onChange(event.target.value)}
        onKeyDown={event => {
          if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
          event.preventDefault();
          event.currentTarget.form!.requestSubmit();
        }}
        className="w-full resize-none rounded-lg border px-3 py-2 text-sm outline-none focus:border-primary-600"
      />
      <div className="mt-2 flex justify-between">
        <Button icon={<Mic size={14} aria-hidden />} onClick={onRetry}>
          Record again
        </Button>
        <Button
          variant="primary"
          htmlType="submit"
          disabled={!canSend}
          icon={<ArrowUp size={14} aria-hidden />}
        >
          Send
        </Button>
      </div>
    </form>
  );
};
