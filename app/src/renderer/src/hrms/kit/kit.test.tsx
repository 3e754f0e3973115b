import '../../testing/fakeBackend.ts';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { ReasonPromptModal } from './ReasonPromptModal.tsx';
import { joinTime, splitTime } from './timeOfDay.ts';
import { TimeOfDayInput } from './TimeOfDayInput.tsx';

afterEach(cleanup);

test.each([
  ['00:00', '12', '0', 'AM'],
  ['09:05', '9', '5', 'AM'],
  ['12:00', '12', '0', 'PM'],
  ['23:59', '11', '59', 'PM'],
])('%s is %s:%s %s on the 12-hour clock, and back', (time, hour, minute, meridiem) => {
  expect(splitTime(time)).toEqual({ hour, minute, meridiem });
  expect(joinTime({ hour, minute, meridiem })).toBe(time);
});

test.each(['9:05', '24:00', '12:60', '09.30', ''])('"%s" is no time of day', text =>
  expect(joinTime(splitTime(text))).toBe(''),
);

const pick = async (name: string, label: string) => {
  await userEvent.type(screen.getByRole('combobox', { name }), label);
  const options = screen.getAllByText(label, { selector: '.ant-select-item-option *' });
  await userEvent.click(options.at(-1) as Element);
};

test('a form is not sent with half a time', async () => {
  const send = vi.fn<(event: React.FormEvent) => void>(event => event.preventDefault());
  render(
    <form onSubmit={send}>
      <TimeOfDayInput value="" onChange={() => {}} />
      <button type="submit">Send</button>
    </form>,
  );
  await pick('Hour', '09');
  await userEvent.click(screen.getByText('Send'));
  expect(screen.getByRole('alert').textContent).toBe('Choose the hour, the minute and AM or PM.');
  expect(send).not.toHaveBeenCalled();
});

test('a half-made choice of a time stays on screen until another time is set from outside', async () => {
  const heard: string[] = [];
  const Form = () => {
    const [time, setTime] = useState('');
    return (
      <>
        <TimeOfDayInput
          value={time}
          onChange={next => {
            heard.push(next);
            setTime(next);
          }}
        />
        <button type="button" onClick={() => setTime('18:30')}>
          Load
        </button>
      </>
    );
  };
  const { container } = render(<Form />);
  const shown = () => container.textContent;
  await pick('Hour', '09');
  await pick('Minute', '05');
  expect(heard).toEqual(['', '']);
  expect(shown()).toContain('09:05');
  await userEvent.click(screen.getByText('Load'));
  expect(shown()).toContain('06:30PM');
  await pick('Hour', '07');
  expect(heard.at(-1)).toBe('19:30');
});

test('a reason that is needed is asked for, and stays in its field when the decision fails', async () => {
  const onClose = vi.fn<() => void>();
  const onConfirm = vi.fn<(reason: string) => Promise<{ error?: unknown }>>();
  onConfirm.mockResolvedValueOnce({ error: { data: { message: 'Somebody else has decided this' } } });
  onConfirm.mockResolvedValue({});
  render(<ReasonPromptModal open onClose={onClose} title="Reject" required onConfirm={onConfirm} />);
  const field = screen.getByRole<HTMLTextAreaElement>('textbox', { name: /Reason/ });
  const confirm = screen.getByRole<HTMLButtonElement>('button', { name: 'Confirm' });
  await userEvent.type(field, '  ');
  await userEvent.click(confirm);
  await screen.findByText('A reason is required to continue.');
  expect(confirm.disabled).toBe(true);

  await userEvent.type(field, 'Not agreed ');
  await userEvent.click(confirm);
  await screen.findByText('Somebody else has decided this');
  expect(field.value).toBe('  Not agreed ');
  await userEvent.click(confirm);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(onConfirm.mock.calls).toEqual([['Not agreed'], ['Not agreed']]);
});
