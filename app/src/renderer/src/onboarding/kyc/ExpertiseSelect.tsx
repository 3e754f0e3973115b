import { Button, Select, Spinner } from '@morvela/ui';
import { type ReactElement, useState } from 'react';
import { stayInField } from '../../forms/stayInField.ts';
import { onboardingTexts } from '../../locales/enOnboarding.ts';
import { useExpertiseOptions } from '../../users/useExpertiseOptions.ts';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';

const PAGE_SIZE = 10;
const LIST_HEIGHT = 180;

type Props = {
  id?: string;
  value: string[];
  onChange: (codes: string[]) => void;
  disabled: boolean;
  status?: 'error';
};

export const ExpertiseSelect = ({ value, ...rest }: Props) => {
  const { t } = onboardingTexts;
  const [isOpen, setIsOpen] = useState(false);
  const { options, isLoading, isLoadingMore, onPopupScroll, onSearch, searchValue } = useExpertiseOptions({
    pageSize: PAGE_SIZE,
    selectedValues: value,
  });
  return (
    <Select<string[]>
      {...rest}
      mode="multiple"
      value={value}
      options={options}
      open={isOpen}
      onOpenChange={setIsOpen}
      showSearch={{ optionFilterProp: 'label', searchValue, onSearch }}
      allowClear
      maxTagCount="responsive"
      loading={isLoading}
      listHeight={LIST_HEIGHT}
      virtual={false}
      onPopupScroll={onPopupScroll}
      classNames={FORM_SELECT_POPUP}
      placeholder={t('owner.categories.placeholder')}
      popupRender={list => withDone(list, isLoadingMore, () => setIsOpen(false))}
    />
  );
};

const withDone = (list: ReactElement, isLoadingMore: boolean, close: () => void) => (
  <>
    {list}
    {isLoadingMore && <Spinner size="small" className="flex justify-center py-1" />}
    <div className="mt-1 flex justify-end border-t pt-1">
      {/* The list closes when it loses the focus, before the button hears of the click. */}
      <Button variant="text" size="small" onMouseDown={stayInField} onClick={close}>
        {onboardingTexts.t('common.done')}
      </Button>
    </div>
  </>
);
