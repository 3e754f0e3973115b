import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { HashRouter, Link, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../locales/catalogue.ts';
import { HistoryNav } from './HistoryNav.tsx';

/** The page's model has no such links; this is what a browser does with one. */
const followPlainLink = () => {
  window.history.pushState(null, '', '#/mdm?thread=t1');
  window.dispatchEvent(new PopStateEvent('popstate'));
};

const Page = () => (
  <>
    <HistoryNav />
    <p data-testid="path">{useLocation().pathname}</p>
    <Link to="/tasks">Tasks</Link>
    <Link to="/clients">Clients</Link>
    <Link to="/tasks/7" replace>
      Another task instead
    </Link>
    <button type="button" onClick={followPlainLink}>
      A link that knows no router
    </button>
    <input aria-label="Note" />
    <input type="checkbox" aria-label="Done" />
  </>
);

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });

/** "/tasks back forward": where the user is and which ways are open. */
const place = () =>
  [
    screen.getByTestId('path').textContent,
    !button('Go back').disabled && 'back',
    !button('Go next').disabled && 'forward',
  ]
    .filter(Boolean)
    .join(' ');

const user = userEvent.setup();

beforeEach(() => {
  // Each test begins on an entry that no router has numbered yet, like a page that has just loaded.
  window.history.pushState(null, '', '#/');
  render(
    <HashRouter>
      <Page />
    </HashRouter>,
  );
});

afterEach(cleanup);

test.each<[string, [step: string, place: string][]]>([
  [
    'a new page ends what lay ahead',
    [
      ['Tasks', '/tasks back'],
      ['Clients', '/clients back'],
      ['Go back', '/tasks back forward'],
      ['Go back', '/ forward'],
      ['Go next', '/tasks back forward'],
      ['Clients', '/clients back'],
    ],
  ],
  [
    'a page that takes the place of another changes nothing around it',
    [
      ['Tasks', '/tasks back'],
      ['Clients', '/clients back'],
      ['Go back', '/tasks back forward'],
      ['Another task instead', '/tasks/7 back forward'],
    ],
  ],
  [
    'a page reached past the router counts like any other',
    [
      ['Tasks', '/tasks back'],
      ['A link that knows no router', '/mdm back'],
      ['Clients', '/clients back'],
      ['Go back', '/mdm back forward'],
      ['Go back', '/tasks back forward'],
      ['Go next', '/mdm back forward'],
    ],
  ],
])('%s', async (_rule, steps) => {
  expect(place()).toBe('/');
  for (const [step, expected] of steps) {
    await user.click(screen.queryByRole('link', { name: step }) ?? button(step));
    await vi.waitFor(() => expect(place()).toBe(expected));
  }
});

test.each([
  ['{Alt>}{ArrowLeft}{/Alt}', '{Alt>}{ArrowRight}{/Alt}'],
  ['{Meta>}[[{/Meta}', '{Meta>}]{/Meta}'],
])('%s goes back and %s forward, but not while typing', async (back, forward) => {
  await user.click(screen.getByRole('link', { name: 'Tasks' }));
  await user.click(screen.getByRole('textbox', { name: 'Note' }));
  await user.keyboard(back);
  expect(place()).toBe('/tasks back');

  await user.click(screen.getByRole('checkbox', { name: 'Done' }));
  await user.keyboard(back);
  await vi.waitFor(() => expect(place()).toBe('/ forward'));
  await user.keyboard(forward);
  await vi.waitFor(() => expect(place()).toBe('/tasks back'));
});
