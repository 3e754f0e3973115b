import type { TaskCategory, TaskPriority, TaskSource, TaskStatus } from '@morvela/contract/tasks';
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { personChanged } from '../store/personChanged.ts';

export type SortOrder = 'ascend' | 'descend';

export type ClientListFilters = {
  query: string;
  statusFilter: string;
  industryFilter: string[];
  activeTasksFilter: string[];
  deadlineFilter: string[];
  groupFilter: string[];
  teamFilter: string[];
  sortColumnKey: string | null;
  sortOrder: SortOrder | null;
};

export type TaskGroupBy = 'none' | 'client' | 'category' | 'source' | 'dueMonth';

export type TaskListFilters = {
  priority: TaskPriority[];
  clientId: string[];
  assignedToUserId: string[];
  category: TaskCategory[];
  sourceFilter: TaskSource[];
  statusFilter: TaskStatus[];
  overdue: boolean;
  groupBy: TaskGroupBy;
  taskSearch: string;
  sortColumnKey: string | null;
  sortOrder: SortOrder | null;
};

/** What the list screens last showed, so that a list that is opened again looks the same. */
type TableFiltersState = { clients?: ClientListFilters; tasks?: TaskListFilters };

declare module '../store/store.ts' {
  interface RootState {
    tableFilters: TableFiltersState;
  }
}

const initialState: TableFiltersState = {};

const tableFiltersSlice = createSlice({
  name: 'tableFilters',
  initialState,
  reducers: {
    saveClientFilters: (state, { payload }: PayloadAction<ClientListFilters>) => {
      state.clients = payload;
    },
    saveTaskFilters: (state, { payload }: PayloadAction<TaskListFilters>) => {
      state.tasks = payload;
    },
  },
  extraReducers: builder => builder.addCase(personChanged, () => initialState),
});

export const tableFiltersReducer = tableFiltersSlice.reducer;
export const { saveClientFilters, saveTaskFilters } = tableFiltersSlice.actions;
