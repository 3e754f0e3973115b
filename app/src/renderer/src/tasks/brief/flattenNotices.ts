/*
 * Turns the server's mix of single notices and groups into one flat list for the brief. Groups are
 * unfolded in place, so the order received is kept, and the list is cut after that.
 */
import type { ClientNotice, ClientNoticeGroup, ClientNoticeItem } from '@morvela/contract/clients';
import { isNoticeGroup } from '../../clients/isNoticeGroup.ts';
import type { BriefNotice } from './taskBriefInput.ts';

/**
 * Also sent as the limit of the request. It is applied again here, since one group can unfold into
 * many notices.
 */
export const MAX_NOTICES = 12;
const MS_PER_DAY = 86_400_000;

/** A day in UTC, counted from 1970. */
const dayNumber = (date: string) => Math.floor(Date.parse(date) / MS_PER_DAY);

/**
 * Both dates are rounded down to whole days before subtracting: 2026-03-02T18:29:59Z seen from
 * 2026-03-05 is -3. An unreadable date gives NaN, which becomes undefined so that no nonsense
 * count reaches the prompt.
 */
const daysUntil = (date: string, today: string) => {
  const days = dayNumber(date) - dayNumber(today);
  return Number.isNaN(days) ? undefined : days;
};

/** One list of notices; what one doesn't say of itself, its case or proceeding says. */
export const flattenNotices = (items: readonly ClientNoticeItem[], today: string): BriefNotice[] =>
  items
    .flatMap(item =>
      isNoticeGroup(item)
        ? item.notices.map(notice => toBriefNotice(notice, today, item))
        : [toBriefNotice(item, today)],
    )
    .slice(0, MAX_NOTICES);

/**
 * `||` lets an empty string fall back to the group as well. For the period, either year of the
 * notice itself goes before those of the group.
 */
const toBriefNotice = (notice: ClientNotice, today: string, group?: ClientNoticeGroup): BriefNotice => ({
  portalType: notice.portalType,
  ref: notice.noticeRef || 'unknown',
  noticeType: notice.noticeType,
  subject: notice.subject,
  authority: notice.authority || group?.authority,
  proceeding: notice.proceedingName || group?.proceedingName,
  period: notice.assessmentYear || notice.financialYear || group?.assessmentYear || group?.financialYear,
  issuedOn: notice.issuedOn?.slice(0, 10),
  responseDueOn: notice.responseDueOn?.slice(0, 10),
  daysToRespond: notice.responseDueOn ? daysUntil(notice.responseDueOn, today) : undefined,
  portalStatus: notice.portalStatus,
  documentUrl: notice.documentUrl || notice.pdfUrl || notice.originalSourceLink,
});
