import type { ThemeConfig } from 'antd';
import { morvelaColors } from './morvelaColors.ts';
import { focusShadow, fontFamily, palette, radius, shadow, sizing, spacing, typeSizes } from './tokens.ts';

const { primary, success, warning, danger, info, text, muted, soft, page, card, border } = morvelaColors;

// These belong to the theme, not to the fields' classes: a class would also paint over the red of an error.
const fieldFocus = { hoverBorderColor: primary, activeBorderColor: primary, activeShadow: focusShadow };

export const morvelaTheme = {
  token: {
    colorPrimary: primary,
    colorSuccess: success,
    colorWarning: warning,
    colorError: danger,
    colorInfo: info,
    colorText: text,
    colorTextSecondary: muted,
    colorTextTertiary: soft,
    colorTextPlaceholder: soft,
    colorBgLayout: page,
    colorBgContainer: card,
    colorBorder: border,
    borderRadius: radius.lg,
    borderRadiusSM: radius.sm,
    borderRadiusLG: radius.xl,
    fontFamily,
    fontSize: typeSizes.base[0],
    sizeStep: spacing[1],
    wireframe: false,
  },
  components: {
    Layout: {
      bodyBg: page,
      headerBg: card,
      siderBg: card,
      triggerBg: card,
      triggerColor: muted,
    },
    Menu: {
      itemBg: card,
      itemBorderRadius: radius.lg,
      itemColor: muted,
      itemHoverBg: page,
      itemHoverColor: text,
      itemSelectedBg: palette.primary[50],
      itemSelectedColor: primary,
      itemHeight: 38,
    },
    Button: {
      borderRadius: radius.xl,
      borderRadiusSM: radius.xl,
      borderRadiusLG: radius.xl,
      paddingInline: 14,
      paddingInlineSM: 10,
      paddingInlineLG: 18,
      fontWeight: 400,
      primaryShadow: focusShadow,
      controlHeight: sizing['button-height-md'],
      controlHeightSM: 32,
    },
    Card: { borderRadiusLG: radius.xl, boxShadowTertiary: shadow.sm },
    Input: { borderRadius: radius.lg, controlHeight: sizing['input-height'], ...fieldFocus },
    InputNumber: fieldFocus,
    Select: { borderRadius: radius.lg, controlHeight: sizing['input-height'] },
    Table: {
      borderColor: border,
      headerBg: page,
      headerColor: muted,
      headerSplitColor: 'transparent',
      fontWeightStrong: 600,
      rowHoverBg: page,
      cellPaddingBlock: 10,
      cellPaddingInline: 12,
      cellPaddingBlockMD: 8,
      cellPaddingInlineMD: 12,
      cellPaddingBlockSM: 6,
      cellPaddingInlineSM: 10,
      cellFontSize: 13,
      cellFontSizeMD: 13,
      cellFontSizeSM: 12,
    },
    Tag: { borderRadiusSM: 999 },
    Badge: { colorError: danger },
    Progress: { defaultColor: primary, remainingColor: '#edf0f5' },
    Drawer: { colorBgElevated: card },
  },
} satisfies ThemeConfig;
