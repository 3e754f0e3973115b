import { Button } from '@morvela/ui';
import type { NoticeButton } from './notices.ts';

type NoticeButtonsProps = { buttons: NoticeButton[]; close: () => void };

export const NoticeButtons = ({ buttons, close }: NoticeButtonsProps) => (
  <div className="flex gap-2">
    {buttons.map(({ label, isPrimary, onClick }) => (
      <Button
        key={label}
        size="small"
        variant={isPrimary ? 'primary' : 'secondary'}
        onClick={() => {
          close();
          onClick();
        }}
      >
        {label}
      </Button>
    ))}
  </div>
);
