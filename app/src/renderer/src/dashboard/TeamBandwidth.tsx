import { AvatarInitials, Button, cn } from '@morvela/ui';
import { Users } from 'lucide-react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { Bar } from './Bar.tsx';
import { CARD_HEADER_BUTTON_CLASS, CardHeader } from './CardHeader.tsx';
import { ListCard } from './ListCard.tsx';
import type { TeamMember } from './teamBandwidth.ts';

type Props = { team: TeamMember[]; isLoading: boolean; onManage?: () => void };

export const TeamBandwidth = ({ team, isLoading, onManage }: Props) => {
  const { t } = widgetsTexts;
  const header = (
    <CardHeader
      icon={<Users />}
      title={t('teamBandwidth.title')}
      actions={
        onManage && (
          <Button size="small" className={CARD_HEADER_BUTTON_CLASS} onClick={onManage}>
            {t('teamBandwidth.manage')}
          </Button>
        )
      }
    />
  );
  return (
    <ListCard
      header={header}
      isLoading={isLoading}
      loadingText={t('teamBandwidth.loading')}
      emptyText={t('teamBandwidth.empty')}
      isEmpty={team.length === 0}
    >
      <ul className="flex flex-col px-[18px] py-1.5">
        {team.map(({ id, initials, name, utilization, taskCount }) => (
          <li key={id} className="flex items-center gap-3 py-2">
            <AvatarInitials initials={initials} size={30} />
            <div className="min-w-0 flex-1">
              <div className="flex items-baseline justify-between gap-2 text-[13px]">
                <span className="truncate font-medium text-neutral-900">{name}</span>
                <span className="shrink-0 text-xs text-neutral-500">
                  <strong
                    className={cn('font-bold', utilization >= 100 ? 'text-danger-500' : 'text-neutral-900')}
                  >
                    {utilization}%
                  </strong>
                  {' · '}
                  {t('teamBandwidth.tasks', { count: taskCount })}
                </span>
              </div>
              <Bar percent={utilization} className="mt-1.5" fillClassName="bg-primary-600" />
            </div>
          </li>
        ))}
      </ul>
    </ListCard>
  );
};
