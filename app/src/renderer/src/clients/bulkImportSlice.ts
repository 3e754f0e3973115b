import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { personChanged } from '../store/personChanged.ts';

export type BulkImportToastInfo =
  | { variant: 'success'; totalRows: number; successfulRows: number }
  | { variant: 'info' };

export type BulkImportState = {
  /** The running or just finished import. */
  jobId: string | null;
  /** How many rows the server counted when the import began. */
  totalHint: number;
  open: boolean;
  toast: BulkImportToastInfo | null;
};

declare module '../store/store.ts' {
  interface RootState {
    bulkImport: BulkImportState;
  }
}

const initialState: BulkImportState = { jobId: null, totalHint: 0, open: false, toast: null };

const forgetJob = (state: BulkImportState) => {
  state.jobId = null;
  state.totalHint = 0;
};

const bulkImportSlice = createSlice({
  name: 'bulkImport',
  initialState,
  reducers: {
    openImportModal: state => {
      state.open = true;
    },
    importJobStarted: (state, { payload }: PayloadAction<{ jobId: string; totalRows: number }>) => {
      state.jobId = payload.jobId;
      state.totalHint = payload.totalRows;
    },
    continueInBackground: state => {
      state.open = false;
    },
    reopenForErrors: state => {
      state.open = true;
    },
    importAnother: forgetJob,
    closeImport: state => {
      forgetJob(state);
      state.open = false;
    },
    clearJob: forgetJob,
    showToast: (state, { payload }: PayloadAction<BulkImportToastInfo>) => {
      state.toast = payload;
    },
    dismissToast: state => {
      state.toast = null;
    },
  },
  extraReducers: builder => builder.addCase(personChanged, () => initialState),
});

export const bulkImportReducer = bulkImportSlice.reducer;
export const {
  openImportModal,
  importJobStarted,
  continueInBackground,
  reopenForErrors,
  importAnother,
  closeImport,
  clearJob,
  showToast,
  dismissToast,
} = bulkImportSlice.actions;
