import { isFulfilled, isPending, isRejected, type Middleware } from '@reduxjs/toolkit';
import type { FailedCallMeta } from '../requests/apiErrors.ts';

const TEXT_INPUT_TYPES = new Set(['text', 'email', 'tel', 'url', 'number', 'password']);
/** A lost search is typed again in a moment. */
const IGNORED_FIELD = '[data-update-ignore], [role="searchbox"], .ant-input-search';
const SEARCH_PLACEHOLDER = /\b(search|filter)/i;

/** Every field typed into. */
const touched = new Set<HTMLElement>();
/** Those whose form was submitted since. */
const submitted = new WeakSet<HTMLElement>();
/** Those of the last submitted form, until its save begins. */
let handedIn: HTMLElement[] = [];
/** By request, those whose text it carries. */
const beingSaved = new Map<string, HTMLElement[]>();

const isTextField = (element: Element) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;

/** Whether text typed here is worth keeping an update waiting. */
const isTypedField = (element: Element): element is HTMLElement => {
  if (!(element instanceof HTMLElement) || element.closest(IGNORED_FIELD)) return false;
  if (!isTextField(element)) return element.isContentEditable;
  if (element.readOnly || element.disabled) return false;
  if (element instanceof HTMLTextAreaElement) return true;
  return TEXT_INPUT_TYPES.has(element.type) && !SEARCH_PLACEHOLDER.test(element.placeholder);
};

const holdsText = (field: HTMLElement) =>
  (isTextField(field) ? field.value : (field.textContent ?? '')).trim() !== '';

/** Whether the form says why it was not taken: then its text still waits to be saved. */
const isRefused = (field: HTMLElement) =>
  // A dialog says it by its buttons, outside of the form.
  (field.closest('[role="dialog"]') ?? field.closest('form'))?.querySelector(
    '[aria-invalid="true"], [role="alert"]',
  ) != null;

const forget = (isOver: (field: HTMLElement) => boolean) => {
  for (const field of touched) if (isOver(field)) touched.delete(field);
};

const isBeingSaved = (field: HTMLElement) => [...beingSaved.values()].some(fields => fields.includes(field));

/** What is typed there is still there when the person comes back, unless the whole page goes. */
const KEPT_DRAFT = '[data-kept-draft]';

/** Whether the page, or a part of it, holds something typed that would be lost with it. */
export const hasUnsavedInput = (part: Node = document, { isPageStaying = false } = {}) => {
  forget(field => !field.isConnected || !holdsText(field));
  return [...touched].some(
    field =>
      part.contains(field) &&
      !(isPageStaying && field.closest(KEPT_DRAFT)) &&
      (!submitted.has(field) || isBeingSaved(field) || isRefused(field)),
  );
};

const noteInput = ({ target }: Event) => {
  if (!(target instanceof Element) || !isTypedField(target)) return;
  submitted.delete(target);
  if (touched.has(target)) return;
  // The host may not ask for days; dialogs closed meanwhile must not stay in memory.
  forget(field => !field.isConnected);
  touched.add(target);
};

const noteSubmit = ({ target }: Event) => {
  if (!(target instanceof HTMLFormElement)) return;
  handedIn = [...touched].filter(field => target.contains(field));
  for (const field of handedIn) submitted.add(field);
};

/** Submitted text is safe only once its save has succeeded. */
export const savedInputMiddleware: Middleware = () => next => action => {
  if (isPending(action) || isFulfilled(action) || isRejected(action)) {
    const { arg, requestId } = action.meta as FailedCallMeta & { requestId: string };
    if (arg?.type === 'mutation' && isPending(action)) {
      if (handedIn.length > 0) beingSaved.set(requestId, handedIn);
      handedIn = [];
    } else {
      if (isRejected(action)) for (const field of beingSaved.get(requestId) ?? []) submitted.delete(field);
      beingSaved.delete(requestId);
    }
  }
  return next(action);
};

let hasDrafts = () => false;

/** Says whether typed text waits elsewhere than in the fields on screen. */
export const keepForDrafts = (areThere: () => boolean) => {
  hasDrafts = areThere;
};

/** Watches every field of the page and answers the host's question before a silent update. */
export const startUnsavedInputTracking = () => {
  const options = { capture: true, passive: true };
  document.addEventListener('input', noteInput, options);
  document.addEventListener('submit', noteSubmit, options);
  window.api?.updates?.answerUnsavedQuery?.(() => hasUnsavedInput() || hasDrafts());
};
