import type { LoginAnswer } from '@morvela/contract/auth';
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { signInWithPassword } from '../identity/identityService.ts';
import { callerWith } from '../testing/aFirm.ts';
import { testBackend } from '../testing/testBackend.ts';
import { openFirm } from './openFirm.ts';

test('the partner of a new firm sets a password of their own, verifies the firm and is at work', async () => {
  const name = 'शर्मा एंड एसोसिएट्स';
  await testBackend();
  const partner = { name, partner: 'Asha Rao', email: `Asha-${randomUUID()}@rao.example` };
  const { email, password } = await openFirm(partner);
  if (!password) throw new Error('The partner got no password');
  await expect(openFirm(partner)).rejects.toThrow(`already belongs to “${name}”`);

  const signIn = async (password: string) => {
    const { idToken } = await signInWithPassword({ email, password }, 'here');
    const { data } = await callerWith(idToken, null).post<LoginAnswer>('/auth/login', {
      idToken,
      portal: 'CA',
    });
    return { ...callerWith(idToken, data.roles[0]?.firmId ?? null), ...data };
  };
  const newcomer = await signIn(password);
  expect(newcomer).toMatchObject({ name: 'Asha Rao', isPasswordChangeRequired: true });
  await newcomer.post('/auth/change-password', { newPassword: 'Monsoon-2027' });

  const owner = await signIn('Monsoon-2027');
  expect(await owner.get('/tasks')).toMatchObject({ status: 403, code: 'FIRM_NOT_VERIFIED' });
  expect((await owner.get('/firms/profile')).data).toMatchObject({ name, adminEmail: email });
  const setup = {
    ownerFullName: 'Asha Rao',
    categories: ['GST'],
    firmPan: 'AAKFT4821M',
    legalConstitution: 'LLP',
    officeAddress: '12 Mall Road',
    pinCode: '141001',
    city: 'Ludhiana',
    state: 'Punjab',
  };
  expect(await owner.put('/firms/setup', setup)).toMatchObject({ status: 200 });
  expect((await owner.get('/tasks')).status).toBe(200);
});
