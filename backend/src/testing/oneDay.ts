import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach } from 'vitest';
import { minuteOfDayInIndia } from '../firms/today.ts';

const LAST_MINUTE = 24 * 60 - 1;

// Many tests reckon with today. None begins so late that its day could end before it does.
beforeEach(async () => {
  while (minuteOfDayInIndia(new Date()) === LAST_MINUTE) await sleep(1000);
});
