import type { Client, CreatedClient } from '@morvela/contract/clients';
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { unseal } from '../identity/sealedText.ts';
import { aFirm } from '../testing/aFirm.ts';
import { aClient, firmAtWork } from '../testing/aTask.ts';
import { clientCredentials, clients } from './clientTable.ts';

const MEHTA = {
  source: 'MANUAL',
  name: 'Mehta Exports',
  type: 'COMPANY',
  email: 'accounts@mehta.example',
  phone: '+91 98200 11201',
  gstin: '27aaacm1234c1z5',
  groupName: '',
  portalProfiles: { GST: { 'Taxpayer Type': 'Regular' } },
};

test('people see all clients, or those that they look after, have tasks for or added themselves', async () => {
  const { firm, client, colleague, assignee, outsider, aTask } = await firmAtWork();
  await aTask();
  const namesFor = async (person: typeof outsider, search = '') => {
    const { data } = await person.get<Client[]>(`/clients?search=${search}`);
    return data.map(({ name }) => name);
  };
  const own = await aClient(firm, { name: 'Apte Foods', email: 'a@b.in', assignedToUserId: outsider.id });
  expect(await namesFor(colleague)).toEqual(['Apte Foods', 'Mehta Textiles']);
  expect(await namesFor(colleague, 'TILE%20meh')).toEqual(['Mehta Textiles']);
  expect(await namesFor(colleague, '%25')).toEqual([]);
  expect(await namesFor(assignee)).toEqual(['Mehta Textiles']);
  expect(await namesFor(outsider)).toEqual(['Apte Foods']);
  expect(await outsider.get(`/clients/${own.id}`)).toMatchObject({
    status: 200,
    data: { assignedTo: { id: outsider.id } },
  });
  expect(await outsider.get(`/clients/${client.id}`)).toMatchObject({ status: 404 });
});

test('a client is added by hand once, however often the button is pressed, and gets a login', async () => {
  const partner = await (await aFirm()).person('PARTNER');
  const add = (more = {}) => partner.post<CreatedClient>('/clients', { ...MEHTA, ...more });
  const [first, second] = await Promise.all([add(), add()]);
  expect(first.data).toEqual(second.data);
  const { client, credentials } = first.data;
  expect(client).toMatchObject({
    clientNumber: 'C-1',
    phone: '9820011201',
    gstin: '27AAACM1234C1Z5',
    portalProfiles: MEHTA.portalProfiles,
    passwordAlreadyChanged: false,
  });
  expect(client).not.toHaveProperty('groupName');
  expect(credentials).toMatchObject({ email: MEHTA.email, password: expect.stringMatching(/.{10}/) });
  const { data: listed } = await partner.get<Client[]>('/clients');
  expect(listed).toMatchObject([{ id: client.id }]);
  expect(listed[0]).not.toHaveProperty('gstin');

  const sameEmail = await add({ email: 'Accounts@Mehta.example', phone: '9820011202' });
  expect(sameEmail).toMatchObject({
    status: 409,
    message: expect.stringContaining('client with this email'),
  });
  expect(await add({ email: partner.email, phone: '9820011202' })).toMatchObject({ status: 409 });
  const samePhone = await add({ email: 'other@mehta.example' });
  expect(samePhone).toMatchObject({ status: 409, message: expect.stringContaining('phone number') });
  const next = await add({ email: 'other@mehta.example', phone: '9820011202' });
  expect(next.data.client.clientNumber).toBe('C-2');
});

test('portal logins are kept encrypted, and the details of the client are still to come', async () => {
  const partner = await (await aFirm()).person('PARTNER');
  const logins = {
    pan: 'aaacb1234c',
    incomeTaxPassword: 'first',
    gstUsername: 'baner',
    gstPassword: ' second ',
  };
  const { data } = await partner.post<CreatedClient>('/clients', logins);
  expect(data).toEqual({
    client: expect.objectContaining({ name: 'AAACB1234C', enrichmentStatus: 'PENDING' }),
  });
  const kept = await acrossFirms(tx =>
    tx.select().from(clientCredentials).where(eq(clientCredentials.clientId, data.client.id)),
  );
  expect(JSON.stringify(kept)).not.toMatch(/first|second/);
  expect(await Promise.all(kept.map(({ password }) => unseal(password)))).toEqual(['first', ' second ']);
  expect(await partner.post('/clients', { ...logins, incomeTaxPassword: 'third' })).toMatchObject({
    status: 409,
  });
  expect(await partner.post('/clients', { pan: 'AAACB1234D' })).toMatchObject({ status: 400 });
  const stored = await acrossFirms(tx => tx.select().from(clients).where(eq(clients.firmId, partner.firmId)));
  expect(stored).toHaveLength(1);
});
