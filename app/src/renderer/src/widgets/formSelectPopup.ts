/** The look of the option lists of form selects: `<Select classNames={FORM_SELECT_POPUP} />`. */
export const FORM_SELECT_POPUP = {
  popup: {
    root: '[&_.ant-select-item-option]:min-h-8 [&_.ant-select-item-option]:px-3 [&_.ant-select-item-option]:py-1.5 [&_.ant-select-item-option]:text-[13px] [&_.ant-select-item-option]:font-medium',
  },
};
