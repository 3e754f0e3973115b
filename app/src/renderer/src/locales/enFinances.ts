import { addTexts } from './catalogue.ts';

export const enFinances = {
  page: {
    tabs: {
      overview: 'Overview',
      invoices: 'Invoices',
      bills: 'Bills received',
    },
  },
  createModal: {
    title: 'New Invoice',
    editTitle: 'Edit Invoice',
    fields: {
      client: { label: 'Client', placeholder: 'Select client' },
      dueDate: {
        label: 'Due Date',
        hint_one: 'Leave blank to use payment terms: today + {{count}} day.',
        hint_other: 'Leave blank to use payment terms: today + {{count}} days.',
        hintGeneric: "Leave blank to use the firm's payment terms.",
      },
      taxRate: { label: 'Tax Rate (%)' },
      notes: { label: 'Notes', placeholder: 'Optional notes shown on the invoice' },
    },
    items: {
      description: 'Description',
      qty: 'Qty',
      unitPrice: 'Unit Price',
      descriptionPlaceholder: 'e.g. GSTR-9 annual filing',
      add: 'Add line item',
      title: 'Line items',
      amount: 'Amount',
      remove: 'Remove line item',
    },
    summary: {
      subtotal: 'Subtotal',
      tax: 'Tax ({{rate}}%)',
      total: 'Total',
    },
    errors: {
      selectClient: 'Client is required',
      noItems: 'Add at least one line item with a description and amount.',
      missingAmount: 'Enter an amount for the line item.',
      missingDescription: 'Enter a description for the line item.',
      createFailed: 'Failed to create invoice. Please verify your connection and try again.',
      updateFailed: 'Failed to save invoice changes. Please try again.',
      invalidQuantity: 'Quantity must be a whole number of at least 1.',
      dueBeforeIssue: 'Due date cannot be earlier than the invoice issue date.',
    },
    cancel: 'Cancel',
    saveDraft: 'Save as Draft',
    submit: 'Save & Send',
    saveChanges: 'Save Changes',
  },
  detail: {
    loading: 'Loading invoice…',
    notFound: 'Invoice not found.',
    back: 'Back to Finances',
    deleteConfirm: 'Are you sure you want to delete this draft invoice?',
    markPaidConfirm: 'Mark this invoice as fully paid? This records the full invoice amount as received.',
    markPaidSuccess: 'Invoice marked as paid',
    editSuccess: 'Invoice updated',
    pdfTitle: 'Invoice {{number}}',
    pdfError: "Couldn't load the invoice PDF. Please try again.",
    deleteTitle: 'Delete draft invoice',
    deleteOk: 'Delete',
    deleteSuccess: 'Invoice deleted successfully',
    markPaidTitle: 'Mark as paid',
    markPaidOk: 'Mark as paid',
  },
  bills: {
    filters: { all: 'All', awaiting: 'To pay', paid: 'Paid', cancelled: 'Cancelled' },
    allFirms: 'All firms',
    range: 'Dates',
    none: 'No bills from Circle firms yet. Invoices other firms send you for Circle tasks appear here.',
    loadFailed: "Couldn't load the bills.",
    columns: {
      invoiceNo: 'Invoice No.',
      from: 'From',
      task: 'Task',
      amount: 'Amount',
      gst: 'GST',
      total: 'Total',
      received: 'Received',
      dueDate: 'Due Date',
      status: 'Status',
    },
    status: {
      paid: 'Paid',
      cancelled: 'Cancelled',
      reported: 'Payment reported',
      overdue: 'Overdue',
      awaiting: 'To pay',
    },
  },
  bankAccounts: {
    title: 'Bank Accounts',
    subtitle:
      'Where clients pay you. New invoices use the default unless a client is set to a specific account.',
    none: 'No bank accounts yet. Add one so your invoices show payment details.',
    loadFailed: "Couldn't load your bank accounts. Please try again.",
    default: 'Default',
    setDefault: 'Set Default',
    edit: 'Edit',
    delete: 'Delete',
  },
  bankAccount: {
    add: 'Add Account',
    addTitle: 'Add Bank Account',
    editTitle: 'Edit Bank Account',
    label: 'Label',
    labelPlaceholder: 'e.g. HDFC Current – Mumbai',
    bankName: 'Bank Name',
    bankNamePlaceholder: 'HDFC Bank',
    branch: 'Branch',
    branchPlaceholder: 'Andheri West',
    number: 'Account Number',
    numberToKeep: 'Account Number (leave blank to keep)',
    numberPlaceholder: '50200012345678',
    ifsc: 'IFSC',
    type: 'Account Type',
    typePlaceholder: 'Select type',
    types: { CURRENT: 'Current', SAVINGS: 'Savings', OD: 'Overdraft', CC: 'Cash Credit' },
    upiId: 'UPI ID',
    upiPlaceholder: 'yourfirm@hdfcbank',
    encrypted: 'Account numbers are encrypted and never shown in full again — only the last 4 digits.',
    cancel: 'Cancel',
    saveChanges: 'Save Changes',
    saveFailed: 'Could not save the bank account. Please try again.',
  },
} as const;

declare module './catalogue.ts' {
  interface Texts {
    finances: typeof enFinances;
  }
}

export const financesTexts = addTexts('finances', enFinances);
