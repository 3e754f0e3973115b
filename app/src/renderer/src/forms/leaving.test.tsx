import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { registerConfirmListener } from '../notices/confirmDialog.ts';
import { useLeavingNavigate } from './leaving.ts';
import { startUnsavedInputTracking } from './unsavedInputTracking.ts';

startUnsavedInputTracking();
afterEach(cleanup);

const Draft = () => {
  const navigate = useLeavingNavigate();
  return (
    <>
      <textarea aria-label="Comment" />
      <button type="button" onClick={() => void navigate('/inbox')}>
        Inbox
      </button>
    </>
  );
};

const leave = () => act(async () => void fireEvent.click(screen.getByText('Inbox')));

test('typed text is left behind only by who says so', async () => {
  let answer = false;
  const asked: string[] = [];
  registerConfirmListener(({ content, resolve }) => {
    asked.push(content);
    resolve(answer);
  });
  render(
    <MemoryRouter>
      <Routes>
        <Route path="/" element={<Draft />} />
        <Route path="/inbox" element="New mail" />
      </Routes>
    </MemoryRouter>,
  );
  fireEvent.input(screen.getByLabelText('Comment'), { target: { value: 'Half a sentence' } });
  await leave();
  expect(screen.queryByText('New mail')).toBeNull();
  answer = true;
  await leave();
  await screen.findByText('New mail');
  expect(asked).toHaveLength(2);
});
