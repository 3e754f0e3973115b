import type { Feature } from '../Feature.ts';
import { tableFiltersReducer } from './tableFiltersSlice.ts';

export const widgetsFeature = { slices: { tableFilters: tableFiltersReducer } } satisfies Feature;
