import { once } from 'node:events';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { eq } from 'drizzle-orm';
import { expect, test, vi } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { issueIdToken } from '../secrets/idTokens.ts';
import { passwordResets } from '../identity/identityTables.ts';
import { renewSession, signInWithPassword } from '../identity/identityService.ts';
import { keptMailsFolder } from '../mail/mail.ts';
import { aFirm, callerWith, type TestPerson } from '../testing/aFirm.ts';
import { connectTo, openWindow, PATIENCE } from '../testing/openWindow.ts';
import { testBackend } from '../testing/testBackend.ts';
import { findOrCreateUser } from '../users/addMember.ts';
import { members, users } from '../users/userTables.ts';

const anyone = callerWith(null, null);
const login = (idToken: string) => anyone.post('/auth/login', { idToken, portal: 'CA' });

const closeFirm = (person: TestPerson, access: 'SUSPENDED' | 'REMOVED') =>
  acrossFirms(tx => tx.update(firms).set({ access }).where(eq(firms.id, person.firmId)));
const setUser = (person: TestPerson, access: 'SUSPENDED' | 'DELETED') =>
  acrossFirms(tx => tx.update(users).set({ access }).where(eq(users.id, person.id)));

test.each<[string, (person: TestPerson) => Promise<unknown>, number, string]>([
  [
    'a deactivated member',
    person =>
      acrossFirms(tx => tx.update(members).set({ status: 'SUSPENDED' }).where(eq(members.userId, person.id))),
    403,
    'Your account has been deactivated. You cannot sign in until your firm administrator reactivates your access.',
  ],
  [
    'a suspended firm',
    person => closeFirm(person, 'SUSPENDED'),
    403,
    'This firm has been suspended or disabled by administration',
  ],
  [
    'a removed firm',
    person => closeFirm(person, 'REMOVED'),
    403,
    'This firm has been removed, suspended or disabled by administration',
  ],
  ['a suspended user', person => setUser(person, 'SUSPENDED'), 401, 'User account is suspended'],
  ['a deleted user', person => setUser(person, 'DELETED'), 401, 'User account has been deleted'],
  [
    'a vanished user',
    person => acrossFirms(tx => tx.delete(users).where(eq(users.id, person.id))),
    401,
    'User not found in database',
  ],
])(
  '%s is refused at sign-in, and at once in a running session',
  async (_who, takeAccess, status, message) => {
    const person = await (await aFirm()).person('CA_EMPLOYEE');
    expect((await login(person.token)).data.roles).toHaveLength(1);
    expect((await person.get('/probe')).status).toBe(200);
    await takeAccess(person);
    expect(await login(person.token)).toMatchObject({ status, message });
    expect(await person.get('/probe')).toMatchObject({ status, message });
  },
);

test('somebody without a firm signs in with no roles', async () => {
  await testBackend();
  const user = await acrossFirms(tx => findOrCreateUser(tx, { email: 'alone@example.in', name: 'Ira Sen' }));
  expect(await login(await issueIdToken(user))).toMatchObject({
    status: 200,
    data: { name: 'Ira Sen', roles: [] },
  });
});

test('until a temporary password is replaced by a strong one of their own, somebody can do nothing else', async () => {
  const person = await (await aFirm()).person('STAFF', { isPasswordChangeRequired: true });
  await person.setPassword('Given-to-you-1');
  const signInAgain = async (password: string) =>
    callerWith((await signInWithPassword({ ...person, password }, 'here')).idToken, person.firmId);
  const newcomer = await signInAgain('Given-to-you-1');
  for (const path of ['/probe', '/tasks', '/notifications'])
    expect(await newcomer.get(path)).toMatchObject({ status: 403, code: 'PASSWORD_CHANGE_REQUIRED' });
  expect(await newcomer.post('/ws/ticket')).toMatchObject({ status: 403 });
  expect(await newcomer.post('/auth/change-password', { newPassword: 'Given-to-you-1' })).toMatchObject({
    status: 400,
    code: 'TEMPORARY_PASSWORD',
  });
  expect(await newcomer.post('/auth/change-password', { newPassword: 'too-weak' })).toMatchObject({
    status: 400,
    message: expect.stringContaining('at least one uppercase letter'),
  });
  expect((await newcomer.post('/auth/change-password', { newPassword: 'Monsoon-2027' })).status).toBe(200);
  expect((await (await signInAgain('Monsoon-2027')).get('/probe')).status).toBe(200);
});

test('to change a password of one’s own takes a fresh sign-in', async () => {
  const person = await (await aFirm()).person('STAFF');
  const longSignedIn = await issueIdToken(person, { signedInAt: new Date(Date.now() - 3_000_000) });
  const later = await callerWith(longSignedIn, null).post('/auth/change-password', {
    newPassword: 'Monsoon-2028',
  });
  expect(later).toMatchObject({ status: 401, message: 'Please sign in again to change your password.' });
});

const OLD = 'Monsoon-2027';
const NEW = 'Winter-2027!';

test('a new password ends all that was begun with the old one, even while it is being set', async () => {
  const person = await (await aFirm()).person('PARTNER');
  await person.setPassword(OLD);
  const session = await signInWithPassword({ ...person, password: OLD }, 'at home');
  const atHome = { ...person, ...callerWith(session.idToken, person.firmId) };
  const { socket } = await openWindow(atHome);
  const { data: ticket } = await atHome.post('/ws/ticket');
  const form = new FormData();
  form.append('file', new File(['ledger'], 'Ledger.pdf'));
  const { data: file } = await atHome.post('/assets/upload', form);
  const { url } = (await atHome.get(`/assets/${file.id}/read-url`)).data;
  expect((await fetch(url)).status).toBe(200);

  const late = Array.from({ length: 12 }, async (_, index) => {
    await pause(index * 15);
    return signInWithPassword({ ...person, password: OLD }, `device ${index}`).catch(() => null);
  });
  // Of two who hold the session, the slower one comes too late.
  const wanted = [NEW, 'Summer-2027!'];
  const changes = await Promise.all(
    wanted.map(newPassword => atHome.post('/auth/change-password', { newPassword })),
  );
  expect(changes.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([200, 401]);
  const current = wanted[changes.findIndex(({ status }) => status === 200)] ?? '';
  for (const old of [session, ...(await Promise.all(late))]) {
    if (!old) continue;
    expect(await login(old.idToken)).toMatchObject({ status: 401 });
    await expect(renewSession(old.refreshToken)).rejects.toThrow('TOKEN_EXPIRED');
  }
  await vi.waitFor(() => expect(socket.readyState).toBe(socket.CLOSED), PATIENCE);
  const [refusal] = await once(await connectTo(`ticket=${ticket.ticket}`), 'error');
  expect(String(refusal)).toContain('401');
  expect((await fetch(url)).status).toBe(403);
  const { idToken } = await signInWithPassword({ ...person, password: current }, 'at home');
  expect((await login(idToken)).status).toBe(200);
});

const resetLinkFor = (email: string) =>
  vi.waitFor(async () => {
    const files = (await readdir(keptMailsFolder())).filter(name => name.endsWith('.eml')).sort();
    const texts = await Promise.all(files.map(name => readFile(join(keptMailsFolder(), name), 'utf8')));
    const index = texts.findLastIndex(text => text.includes(email));
    expect(index).toBeGreaterThanOrEqual(0);
    const mail = await readFile(
      join(keptMailsFolder(), (files[index] ?? '').replace('.eml', '.html')),
      'utf8',
    );
    const link = /href="([^"]+)"/.exec(mail)?.[1];
    // Its file may just be written.
    if (!link) throw new Error('The mail holds no link.');
    return link;
  }, PATIENCE);

const submitNewPassword = async (link: string, newPassword: string, confirmPassword = newPassword) => {
  const token = new URL(link).searchParams.get('token') ?? '';
  const answer = await fetch(new URL('/password-reset', link), {
    method: 'POST',
    body: new URLSearchParams({ token, newPassword, confirmPassword }),
  });
  return answer.text();
};

test('the link of a reset mail sets a password once, which counts at once', async () => {
  const person = await (await aFirm()).person('PARTNER');
  await person.setPassword(OLD);
  const signInHere = (password: string) => signInWithPassword({ ...person, password }, 'here');
  await Promise.allSettled(Array.from({ length: 8 }, () => signInHere('Forgotten-1')));
  await expect(signInHere(OLD)).rejects.toThrow('TOO_MANY_ATTEMPTS_TRY_LATER');
  expect((await anyone.post('/auth/forgot-password', { email: person.email.toUpperCase() })).status).toBe(
    200,
  );
  const link = await resetLinkFor(person.email);

  expect(await (await fetch(link)).text()).toContain('name="newPassword"');
  expect(await submitNewPassword(link, 'Winter-2027!', 'Winter-2028!')).toContain('Passwords must match.');
  expect(await submitNewPassword(link, 'weak')).toContain('at least one uppercase letter');
  expect(await submitNewPassword(link, NEW)).toContain('Your password is set');
  expect(await submitNewPassword(link, 'Summer-2027!')).toContain('This link has already been used.');
  expect(await (await fetch(link)).text()).toContain('This link has already been used.');

  expect((await login((await signInHere(NEW)).idToken)).status).toBe(200);
  expect((await login(person.token)).status).toBe(401);
});

test('an expired or invented reset link sets nothing', async () => {
  const person = await (await aFirm()).person('PARTNER');
  await anyone.post('/auth/forgot-password', { email: person.email });
  const link = await resetLinkFor(person.email);
  await acrossFirms(tx =>
    tx.update(passwordResets).set({ expiresAt: new Date() }).where(eq(passwordResets.userId, person.id)),
  );
  expect(await submitNewPassword(link, 'Winter-2027!')).toContain('This link has expired');
  const { address } = await testBackend();
  const invented = await (await fetch(`${address}/password-reset?token="><script>alert(1)</script>`)).text();
  expect(invented).toContain('This link has expired');
  expect(invented).not.toContain('<script>');
});

const askForLink = () => anyone.post('/auth/forgot-password', { email: 'unknown@example.in' });

test('asking for links again and again is stopped, whether or not the address is known', async () => {
  await testBackend();
  for (let tries = 0; tries < 3; tries++) expect((await askForLink()).status).toBe(200);
  expect(await askForLink()).toMatchObject({
    status: 429,
    message: expect.stringContaining('wait a minute'),
  });
});
