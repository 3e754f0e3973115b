import { cn } from '@morvela/ui';
import { Zap } from 'lucide-react';
import { useAppDispatch, useAppSelector } from '../store/storeHooks.ts';
import { closeAssistant, openAssistant } from './assistantSlice.ts';
import { KIRU_PANEL_ID, KIRU_SHORTCUT_HINT_ID, KIRU_TRIGGER_ID } from './launcher/kiruIds.ts';

/** Opens and closes the assistant's panel. */
export const KiruTitleBarButton = () => {
  const dispatch = useAppDispatch();
  const isOpen = useAppSelector(state => state.assistant.open);
  const label = isOpen ? 'Close KIRU' : 'Ask KIRU';
  return (
    <button
      id={KIRU_TRIGGER_ID}
      type="button"
      data-tip="Ask KIRU · Hold Space to speak"
      aria-label={label}
      aria-describedby={KIRU_SHORTCUT_HINT_ID}
      aria-expanded={isOpen}
      aria-controls={isOpen ? KIRU_PANEL_ID : undefined}
      // The second half of a double click would undo the first.
      onClick={({ detail }) => detail < 2 && dispatch(isOpen ? closeAssistant() : openAssistant())}
      className={cn(
        'flex h-8 shrink-0 cursor-pointer items-center gap-1.5 rounded-full border px-3 text-[13px] font-medium whitespace-nowrap',
        'focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-primary-600',
        isOpen
          ? 'border-primary-700 bg-primary-700 text-white ring-2 ring-primary-200'
          : 'border-primary-200 bg-primary-50 text-primary-700 hover:bg-primary-100',
      )}
    >
      <Zap size={14} className="fill-current" aria-hidden />
      <span className="max-[901px]:hidden">Ask KIRU</span>
      <span id={KIRU_SHORTCUT_HINT_ID} className="sr-only">
        Hold Space to speak when focus is outside text fields and buttons
      </span>
    </button>
  );
};
