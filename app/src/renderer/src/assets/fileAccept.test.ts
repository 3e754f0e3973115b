import { ISSUE_SCREENSHOT_ACCEPT } from '@morvela/contract/feedback';
import { expect, test } from 'vitest';
import { acceptedTypeNames, DEFAULT_ACCEPT, describeAccept, fileMatchesAccept } from './fileAccept.ts';

test.each([
  ['shot.PNG', '', ISSUE_SCREENSHOT_ACCEPT, true],
  ['shot', 'image/webp', ISSUE_SCREENSHOT_ACCEPT, true],
  ['deed.pdf', 'application/pdf', ISSUE_SCREENSHOT_ACCEPT, false],
  ['deed.pdf.exe', '', DEFAULT_ACCEPT, false],
  ['photo.heic', 'image/heic', ' image/* , .pdf', true],
  ['photo', 'imagery/x', 'image/*', false],
  ['anything', '', ' , ', true],
])('the file %j of type %j under %j: %s', (name, type, accept, matches) => {
  expect(fileMatchesAccept({ name, type }, accept)).toBe(matches);
});

test.each([
  [DEFAULT_ACCEPT, 'pdfOnly', 'PDF'],
  ['.pdf,.jpg,image/jpeg', 'pdfOrImage', 'PDF or JPG'],
  [ISSUE_SCREENSHOT_ACCEPT, 'imageOnly', 'PNG, JPG, JPEG or WEBP'],
  ['.png,.jpg', 'acceptedFiles', 'PNG or JPG'],
  ['image/*', 'imageOnly', 'image/*'],
])('%j is described as %s and named %j', (accept, kind, names) => {
  expect(describeAccept(accept)).toBe(kind);
  expect(acceptedTypeNames(accept)).toBe(names);
});
