import { expect, test } from 'vitest';
import { testBackend } from '../testing/testBackend.ts';

const JSON_TYPE = 'application/json';
const FORM = 'application/x-www-form-urlencoded';
const SIGN_IN = '/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword';
const RENEW = '/securetoken.googleapis.com/v1/token';
const FORGOT = '/api/auth/forgot-password';

test('a foreign page gets nothing done, and forms only do what is made for them', async () => {
  const { address } = await testBackend();
  const send = async (origin: string, path: string, type: string) => {
    const values = {
      email: 'a@b.in',
      password: 'x',
      grant_type: 'refresh_token',
      refresh_token: 'x',
      token: 'x',
    };
    const form = new URLSearchParams({ ...values, newPassword: 'x', confirmPassword: 'y' }).toString();
    const body = type === FORM ? form : JSON.stringify(values);
    const answer = await fetch(address + path, {
      method: 'POST',
      headers: { origin, 'content-type': type },
      body,
    });
    const text = await answer.text();
    return /This page may not|INVALID_REQUEST|could not be read|This did not work/.exec(text)?.[0] ?? 'heard';
  };
  const own = address.replace('127.0.0.1', 'localhost');
  const cases = [
    ['https://evil.example', SIGN_IN, JSON_TYPE, 'INVALID_REQUEST'],
    ['https://evil.example', FORGOT, JSON_TYPE, 'This page may not'],
    ['https://evil.example', '/password-reset', FORM, 'This did not work'],
    ['null', FORGOT, JSON_TYPE, 'This page may not'],
    [own, SIGN_IN, FORM, 'INVALID_REQUEST'],
    [own, SIGN_IN, 'text/plain', 'INVALID_REQUEST'],
    [own, FORGOT, FORM, 'could not be read'],
    [own, SIGN_IN, JSON_TYPE, 'heard'],
    ['morvela://app', SIGN_IN, JSON_TYPE, 'heard'],
    [own, RENEW, FORM, 'heard'],
    [own, '/password-reset', FORM, 'heard'],
  ] as const;
  const answers = await Promise.all(cases.map(([origin, path, type]) => send(origin, path, type)));
  expect(answers).toEqual(cases.map(([, , , expected]) => expected));
});
