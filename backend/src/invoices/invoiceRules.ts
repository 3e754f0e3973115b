import { can, type Member } from '../http/member.ts';
import { badRequest, forbidden } from '../http/refusals.ts';

export const refuseSending = (member: Member) => {
  if (!can(member, 'invoices:send')) throw forbidden('You do not have permission to send invoices.');
};

export const refuseDueBefore = (issueDay: string, dueDay: string) => {
  if (dueDay < issueDay) throw badRequest('Due date cannot be earlier than the invoice issue date.');
};
