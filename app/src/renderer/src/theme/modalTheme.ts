import type { ThemeConfig } from 'antd';

const DIVIDER = '1px solid #dadee6';

const MODAL_TOKENS = {
  contentPadding: 0,
  headerPadding: '14px 56px 14px 24px',
  headerBorderBottom: DIVIDER,
  headerMarginBottom: 0,
  bodyPadding: '20px 24px',
  footerPadding: '12px 24px',
  footerBorderTop: DIVIDER,
  footerMarginTop: 0,
  confirmBodyPadding: '24px 24px 20px',
};

/** Every dialog: header and footer parted from the body by a line, and room for the close control. */
export const MODAL_THEME: ThemeConfig['components'] = {
  // The control kit reads these tokens, but its types leave them out.
  Modal: MODAL_TOKENS as object,
};
