import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { FormField } from './FormField.tsx';
import { useTouched } from './useTouched.ts';

afterEach(cleanup);

const city = (error?: string) => (
  <FormField label="City" required error={error}>
    <input />
  </FormField>
);

test('a field names its control and ties its error to it', () => {
  render(city('Enter the city'));
  const input = screen.getByRole('textbox', { name: 'City' });
  expect(input.getAttribute('aria-invalid')).toBe('true');
  const described = document.getElementById(input.getAttribute('aria-describedby') ?? '');
  expect(described?.textContent).toBe('Enter the city');
});

test('a withdrawn error keeps its words while its line closes; a new one shows at once', () => {
  const { rerender } = render(city('Enter the city'));
  rerender(city());
  expect(screen.getByText('Enter the city').closest('[aria-hidden=true]')).toBeTruthy();
  rerender(city('Too long'));
  expect(screen.queryByText('Enter the city')).toBeNull();
  expect(screen.getByText('Too long').closest('[aria-hidden=true]')).toBeNull();
});

test('touching a field twice changes nothing', () => {
  const { result } = renderHook(useTouched);
  act(() => result.current.markTouched('pan'));
  const { touched } = result.current;
  act(() => result.current.markTouched('pan'));
  expect(result.current.touched).toBe(touched);
  expect(['pan', 'gstin'].map(result.current.isTouched)).toEqual([true, false]);
  act(() => result.current.reset());
  expect(result.current.isTouched('pan')).toBe(false);
});
