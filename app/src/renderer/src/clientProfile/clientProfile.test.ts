import type { Client } from '@morvela/contract/clients';
import { expect, test } from 'vitest';
import { buildClientProfile } from './clientProfile.ts';

const client = (more: Partial<Client>) =>
  ({
    id: 'c0ffee00-1',
    name: 'Mehta Exports',
    type: 'COMPANY',
    isActive: true,
    source: 'PORTAL',
    createdAt: '2024-03-05T06:00:00Z',
    enrichmentSources: {},
    gstin: '27AAACM1234C1Z5',
    city: 'Pune',
    bankAccountNumber: '123456789',
    gstRegistrationDate: '2021-04-01',
    ...more,
  }) as Client;

const labelsOf = (rows: { label: string }[]) => rows.map(({ label }) => label);

test('what a portal told stands with that portal, the rest in the overview, and nothing twice', () => {
  const { overview, portalGroups } = buildClientProfile(
    client({
      enrichmentSources: { gstin: 'GST' },
      portalProfiles: {
        GST: { GSTIN: '27AAACM1234C1Z5', Rating: 0, Place: { Area: 'Camp', Tags: ['A', null] }, Blank: '' },
      } as unknown as Client['portalProfiles'],
    }),
  );
  expect(labelsOf(overview)).not.toContain('GSTIN');
  expect(labelsOf(overview)).toContain('City');
  expect(portalGroups).toEqual([
    {
      key: 'GST',
      label: 'GST',
      rows: [
        expect.objectContaining({ label: 'GSTIN', value: '27AAACM1234C1Z5' }),
        { label: 'Rating', value: '0' },
        { label: 'Place - Area', value: 'Camp' },
        { label: 'Place - Tags', value: 'A, null' },
      ],
    },
  ]);
});

test('a client that was typed in shows as the portals would show it', () => {
  const { overview, portalGroups } = buildClientProfile(client({ source: 'MANUAL' }));
  const [incomeTax, gst] = portalGroups;
  expect(incomeTax?.rows).toEqual([{ label: 'Bank Account Number', value: 'XXXXX6789' }]);
  expect(gst?.rows).toContainEqual({ label: 'GST Registered On', value: '1-4-2021' });
  expect(labelsOf(overview)).not.toContain('City');
});

test.each([
  [{}, 'Company · Pune'],
  [{ type: 'TRUST', city: '' }, '—'],
])('the line below the name for %j is "%s"', (more, subtitle) => {
  expect(buildClientProfile(client(more as Partial<Client>)).subtitle).toBe(subtitle);
});
