import { configure } from '@testing-library/dom';

/**
 * Says what was looked for and where in the test. The whole page would follow, and bury both: `screen.debug()`
 * still prints it.
 */
const getElementError = (message: string | null) => {
  const error = new Error(message?.split('\n\n')[0]);
  error.name = 'TestingLibraryElementError';
  Error.captureStackTrace(error, getElementError);
  return error;
};

configure({ getElementError });
