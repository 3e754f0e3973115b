import { useEffect, useState } from 'react';
import { hrmsApi } from './hrmsApi.ts';

/** Now, second by second, on the clock that people's days are recorded by: the one of this machine may be wrong. */
export const useServerClock = () => {
  const { ahead } = hrmsApi.endpoints.getAttendanceToday.useQueryState(undefined, {
    selectFromResult: ({ data, fulfilledTimeStamp }) => ({
      ahead: data?.now && fulfilledTimeStamp ? Date.parse(data.now) - fulfilledTimeStamp : 0,
    }),
  });
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const tick = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(tick);
  }, []);
  return now + ahead;
};
