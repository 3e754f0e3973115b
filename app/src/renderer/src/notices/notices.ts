import { untilLoaded } from '../loading/untilLoaded.ts';
import type { ToastTone } from './toasts.ts';

/** A card in the corner of the window. It takes the place of one with the same key. */
export type Notice = {
  key: string;
  tone?: ToastTone;
  title: string;
  description?: string;
  /** 0 keeps it until it is closed. */
  seconds: number;
  /** A button closes the notice first. */
  buttons?: NoticeButton[];
  onClose?: () => void;
};

export type NoticeButton = { label: string; isPrimary?: boolean; onClick: () => void };

/** Leaves the title bar free, which lies above everything. */
const TOP_PX = 64;

const loadSurface = untilLoaded(async () => {
  const [{ notification }, { NoticeButtons }] = await Promise.all([
    import('./floatingMessages.ts'),
    import('./NoticeButtons.tsx'),
  ]);
  notification.config({ top: TOP_PX });
  return { notification, NoticeButtons };
});

let surface: ReturnType<typeof loadSurface> | undefined;

export const showNotice = async ({ tone, seconds, buttons, ...notice }: Notice) => {
  surface ??= loadSurface();
  const { notification, NoticeButtons } = await surface;
  const close = () => notification.destroy(notice.key);
  notification.open({
    ...notice,
    type: tone,
    duration: seconds,
    actions: buttons && NoticeButtons({ buttons, close }),
  });
};

export const closeNotice = (key: string) =>
  void surface?.then(({ notification }) => notification.destroy(key));

/** What notices say is for the person who was signed in. */
export const closeAllNotices = () => void surface?.then(({ notification }) => notification.destroy());
