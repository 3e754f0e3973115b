import type { RiskLevel } from '@morvela/contract/clients';

type Work = { activeTaskCount: number; nearestDueDay: string | null };

const DAY_MS = 86_400_000;
const [HIGH, MEDIUM] = [60, 30];

/** How pressing a client's open work is, out of 100: a deadline that has passed weighs most, and more each day. */
export const clientRisk = ({ activeTaskCount, nearestDueDay }: Work, today: string) => {
  const riskScore = Math.min(100, ofDeadline(nearestDueDay, today) + Math.min(20, 2 * activeTaskCount));
  const riskLevel: RiskLevel = riskScore >= HIGH ? 'HIGH' : riskScore >= MEDIUM ? 'MEDIUM' : 'LOW';
  return { riskScore, riskLevel };
};

const ofDeadline = (dueDay: string | null, today: string) => {
  if (!dueDay) return 0;
  const daysLate = (Date.parse(today) - Date.parse(dueDay)) / DAY_MS;
  if (daysLate > 0) return 50 + 2 * daysLate;
  return daysLate >= -7 ? 25 : 0;
};
