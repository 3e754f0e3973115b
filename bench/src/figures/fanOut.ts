import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { listenAt } from '../listeners.ts';
import { addFirm, post, servers } from '../servers.ts';

const SOCKETS = 5000;

export const fanOut: Figure = {
  name: 'fan-out',
  what: 'News for 5,000 people until the last has it, beside a bare loop over as many sockets',
  unit: 'ms',
  goal: { atMost: 1.25 },
  measure: async () => {
    const { backend, bare } = await servers();
    const { firmId } = await addFirm(backend, SOCKETS);
    const tickets = await post<string[]>(`${backend}/api/bench/tickets/${firmId}`);
    const people = await listenAt(
      tickets.map(ticket => `${backend.replace('http', 'ws')}/ws?ticket=${ticket}`),
    );
    const others = await listenAt(tickets.map(() => bare.replace('http', 'ws')));
    const comparison = await compare(
      () => people.timeUntilAllHear(() => post(`${backend}/api/bench/publish/${firmId}`)),
      () => others.timeUntilAllHear(() => post(`${bare}/publish`)),
      30,
    );
    people.close();
    others.close();
    return comparison;
  },
};
