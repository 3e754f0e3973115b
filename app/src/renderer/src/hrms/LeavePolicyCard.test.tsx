import { refuse } from '../testing/fakeBackend.ts';
import { LEAVE_POLICY_MAX_BYTES } from '@morvela/contract/leave';
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { LeavePolicyCard } from './LeavePolicyCard.tsx';
import { leaveTab, press, showTab } from './testing/showTab.tsx';

afterEach(() => {
  leaveTab();
  delete window.api;
});

const published = {
  isAvailable: true,
  fileName: 'Leave policy.pdf',
  size: 1536,
  downloadUrl: 'https://files.example/leave',
};

test('whoever looks after the policy publishes a document of at most 10 MB', async () => {
  let policy: object = { isAvailable: false };
  let isRefused = true;
  const sent = showTab(<LeavePolicyCard canManage />, {
    permissions: [],
    answers: {
      'GET /hrms/config/leave-policy': () => policy,
      'POST /hrms/config/leave-policy': () => {
        if (isRefused) return refuse(400, 'This file is empty.');
        policy = published;
        return policy;
      },
    },
  });
  await press('Upload policy');
  const picker = document.querySelector('input') as HTMLInputElement;
  const pick = async (bytes: number) =>
    userEvent.upload(picker, new File([new Uint8Array(bytes)], 'Leave policy.pdf'));
  await pick(LEAVE_POLICY_MAX_BYTES + 1);
  await screen.findByText('The policy document must be 10MB or smaller.');
  expect(sent.filter(({ name }) => name.startsWith('POST'))).toEqual([]);
  await pick(0);
  await screen.findByText('This file is empty.');
  isRefused = false;
  await pick(1536);
  await screen.findByText('2 KB');
  await waitFor(() => expect(screen.queryByRole('alert')).toBeNull());
});

test('everybody else downloads it, and changes nothing', async () => {
  const downloadFile = vi.fn<(url: string) => Promise<void>>(async () => {});
  window.api = { assets: { downloadFile } };
  showTab(<LeavePolicyCard canManage={false} />, {
    permissions: [],
    answers: { 'GET /hrms/config/leave-policy': published },
  });
  await press('Download');
  expect(downloadFile).toHaveBeenCalledExactlyOnceWith(published.downloadUrl);
  expect(screen.getAllByRole('button')).toHaveLength(1);
});
