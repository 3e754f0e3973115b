import { beforeEach, expect, test, vi } from 'vitest';
import { huddle } from '../testing/huddle.ts';
import { startUpdateCallGuard } from './updateCallGuard.ts';
import { huddleStore } from './huddleStore.ts';

beforeEach(() => huddleStore.reset());

test('a thread keeps its call only while it runs', () => {
  huddleStore.upsertHuddle(huddle());
  huddleStore.upsertHuddle(huddle({ id: 'h2', threadId: 't2' }));
  huddleStore.upsertHuddle(huddle({ status: 'ENDED' }));
  expect(Object.keys(huddleStore.getState().activeByThread)).toEqual(['t2']);

  const heard = vi.fn<() => void>();
  const stopListening = huddleStore.subscribe(heard);
  huddleStore.clearThread('t1');
  expect(heard).not.toHaveBeenCalled();
  huddleStore.clearThread('t2');
  expect(heard).toHaveBeenCalledOnce();
  stopListening();
});

test('a call that failed leaves its error and nothing else', () => {
  huddleStore.setCall({ status: 'connected', huddleId: 'h1' });
  huddleStore.setQuality('asha', 'good');
  huddleStore.setQuality('ravi', 'poor');
  huddleStore.setQuality('asha', null);
  expect(huddleStore.getState().call.quality).toEqual({ ravi: 'poor' });
  huddleStore.resetCall('No microphone found');
  expect(huddleStore.getState().call).toMatchObject({
    status: 'idle',
    huddleId: null,
    quality: {},
    error: 'No microphone found',
  });
});

test('the host hears once that a call rings or runs, and once that it is over', () => {
  const setOnCall = vi.fn<(isOnCall: boolean) => void>();
  window.api = { updates: { setOnCall } };
  startUpdateCallGuard();
  huddleStore.setIncoming(huddle());
  huddleStore.setCall({ status: 'connecting' });
  huddleStore.setIncoming(null);
  huddleStore.setCall({ status: 'connected' });
  huddleStore.setCall({ status: 'reconnecting' });
  huddleStore.resetCall();
  expect(setOnCall.mock.calls).toEqual([[false], [true], [false]]);
});
