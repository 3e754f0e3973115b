import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { listenAt } from '../listeners.ts';
import { addFirm, headersOf, post, servers } from '../servers.ts';

export const changeToColleague: Figure = {
  name: 'change',
  what: 'A new title of a task until a colleague’s window hears of it, beside a bare UPDATE and a bare send',
  unit: 'ms',
  goal: { atMost: 3 },
  measure: async () => {
    const { backend, bare } = await servers();
    const firm = await addFirm(backend, 2);
    const headers = { ...headersOf(firm), 'content-type': 'application/json' };
    const send = (method: string, path: string, body: object) =>
      post<{ data: { id: string } }>(`${backend}/api/tasks${path}`, {
        method,
        headers,
        body: JSON.stringify(body),
      });
    const { data: task } = await send('POST', '', { title: 'GSTR-1', priority: 'MEDIUM' });

    const colleague = await listenAt([`${backend.replace('http', 'ws')}/ws?token=${firm.tokens[1]}`]);
    const other = await listenAt([bare.replace('http', 'ws')]);
    let changes = 0;
    const comparison = await compare(
      () =>
        colleague.timeUntilAllHear(() =>
          send('PUT', `/${task.id}`, { title: `GSTR-1, draft ${(changes += 1)}` }),
        ),
      () => other.timeUntilAllHear(() => post(`${bare}/change/${task.id}`)),
      100,
    );
    colleague.close();
    other.close();
    return comparison;
  },
};
