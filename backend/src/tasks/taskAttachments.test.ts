import type { TaskAttachmentRow } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { firmAtWork } from '../testing/aTask.ts';

test('a file comes with its task, opens by its address and can be taken away', async () => {
  const { assignee, outsider, aTask } = await firmAtWork();
  const { id } = await aTask();
  const form = new FormData();
  form.append('file', new File(['a,b'], 'ledger.csv', { type: 'text/csv' }));
  expect((await outsider.post(`/tasks/${id}/attachments`, form)).status).toBe(404);
  const { data: file } = await assignee.post<TaskAttachmentRow>(`/tasks/${id}/attachments`, form);
  expect(file).toMatchObject({ fileName: 'ledger.csv', fileSize: 3 });
  const { data: task } = await assignee.get(`/tasks/${id}`);
  expect(task.attachments).toMatchObject([{ id: file.id }]);
  const open = () => fetch(file.fileUrl ?? '');
  expect(await open().then(answer => answer.text())).toBe('a,b');

  expect((await assignee.delete(`/tasks/${id}/attachments/${file.id}`)).status).toBe(200);
  expect((await assignee.delete(`/tasks/${id}/attachments/${file.id}`)).status).toBe(404);
  expect((await open()).status).toBe(404);
  expect((await assignee.get(`/tasks/${id}/history`)).data).toMatchObject([
    { action: 'ATTACHMENT_REMOVED', previousState: { fileName: 'ledger.csv' } },
    { action: 'ATTACHMENT_ADDED', newState: { id: file.id, fileName: 'ledger.csv' } },
    { action: 'CREATED' },
  ]);
});
