import { Wifi, WifiOff } from 'lucide-react';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { getSocketState, onSocketStateChange } from '../realtime/chatSocket.ts';

/** A server that restarts is back before it concerns anybody. */
const SHORT_LOSS_MS = 5000;
const GOOD_NEWS_MS = 4000;

const useConnectionNews = () => {
  const isOpen = useSyncExternalStore(onSocketStateChange, getSocketState) === 'open';
  const [news, setNews] = useState<'lost' | 'back'>();
  if (isOpen && news === 'lost') setNews('back');
  useEffect(() => {
    const timer = isOpen
      ? setTimeout(setNews, GOOD_NEWS_MS, undefined)
      : setTimeout(setNews, SHORT_LOSS_MS, 'lost');
    return () => clearTimeout(timer);
  }, [isOpen]);
  return news;
};

/** Says quietly that the line is gone, and that it is back. */
export const ConnectionStatus = () => {
  const { t } = commonTexts;
  const news = useConnectionNews();
  return (
    <output className="app-titlebar__connection">
      {news === 'lost' && <WifiOff size={14} aria-hidden />}
      {news === 'back' && <Wifi size={14} aria-hidden />}
      {news && t(`connection.${news}`)}
    </output>
  );
};
