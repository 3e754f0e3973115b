import {
  CalendarDays,
  ClipboardCheck,
  Clock,
  Info,
  MessageCircleQuestionMark,
  Share2,
  ShieldCheck,
  User,
  type LucideIcon,
} from 'lucide-react';

const ICONS: Record<string, LucideIcon> = {
  TASK: ClipboardCheck,
  LEAVE: CalendarDays,
  ATTENDANCE: Clock,
  EMPLOYEE: User,
  ROLE: ShieldCheck,
  SYSTEM: Info,
  CIRCLE: Share2,
  FORUM: MessageCircleQuestionMark,
};

type Props = { category: string; size?: number; className?: string };

export const CategoryIcon = ({ category, size = 14, className }: Props) => {
  const Icon = ICONS[category] ?? Info;
  return <Icon size={size} className={className} aria-hidden />;
};
