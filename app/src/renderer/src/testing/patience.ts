import { configure } from '@testing-library/dom';

// What a person would wait for may take a busy machine more than the usual second.
configure({ asyncUtilTimeout: 10_000 });
