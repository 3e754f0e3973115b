/** A choice of a column's filter. */
export type FilterOption = { text: string; value: string };

/** The choice that takes a column's filter away. */
export const ALL_FILTER_VALUE = '__all__';

/** A column without choices offers no filter, not even "All", unless others can be searched for. */
export const withAllOption = (
  options: FilterOption[] | undefined,
  allLabel: string,
  hasOthers = false,
): FilterOption[] =>
  options?.length || hasOthers ? [{ text: allLabel, value: ALL_FILTER_VALUE }, ...(options ?? [])] : [];

/** What a column's filter reports, as the values that the list is to hold; none of them means every one. */
export const stripAllFilter = <Value = string>(values: unknown): Value[] =>
  Array.isArray(values) && !values.includes(ALL_FILTER_VALUE) ? values : [];
