import { Modal as AntModal, type ModalProps } from 'antd';
import { type MouseEvent, useEffect, useRef, useState } from 'react';

/**
 * Many people click everything twice. The second click lands on or beside the dialog that the first one opened: it
 * neither does anything there nor takes the focus out of the first field.
 */
export const Modal = ({ onCancel, children, ...rest }: ModalProps) => {
  const { open } = rest;
  const isPressed = useRef(false);
  useEffect(() => {
    if (!open) isPressed.current = false;
  }, [open]);
  const meetClick = (event: MouseEvent) => {
    if (event.detail === 1) isPressed.current = true;
    if (event.detail < 2 || isPressed.current) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <AntModal
      {...rest}
      wrapProps={{ onMouseDownCapture: meetClick, onClickCapture: meetClick }}
      onCancel={event => event.detail < 2 && onCancel?.(event)}
    >
      <FirstFocus />
      {children}
    </AntModal>
  );
};

const FIELDS =
  'input:not([role="combobox"], [type="radio"], [type="checkbox"], [type="file"], :disabled, [readonly]), textarea:not(:disabled)';
const MAIN_BUTTONS = '.is-primary:not(:disabled), .ant-btn-primary:not(:disabled)';
const LOSSY_BUTTONS = '.is-dangerous, .ant-btn-dangerous, [data-final]';

/**
 * Enter does the main thing: the focus is in the first field, or else on the main button. Where something would be lost, or
 * ended for good by a button with `data-final`, it is on the way out.
 */
const FirstFocus = () => {
  const place = useRef<HTMLSpanElement>(null);
  const [trigger] = useState(() => document.activeElement);
  useEffect(() => {
    const dialog = place.current?.closest('.ant-modal');
    if (!dialog) return;
    const footer = dialog.querySelector('.ant-modal-footer');
    const actions = footer ?? dialog.querySelector('.ant-modal-body');
    const main = actions?.querySelector<HTMLElement>(MAIN_BUTTONS);
    const wayOut = footer?.querySelector('button') ?? dialog.querySelector<HTMLElement>('.ant-modal-close');
    const target =
      dialog.querySelector<HTMLElement>(`.ant-modal-body :is(${FIELDS})`) ??
      (main?.matches(LOSSY_BUTTONS) ? wayOut : main);
    const enter = () => target?.focus({ preventScroll: true });
    enter();
    // A dialog beneath holds on to the focus until this one is wholly there; then it falls to the cross at its top.
    const isInside = () => dialog.querySelector(':focus:not(.ant-modal-close)') !== null;
    queueMicrotask(() => !isInside() && enter());
  }, []);
  useEffect(
    () => () => {
      // The control kit sees to it only for dialogs that stay in place while they close.
      const isLost = document.activeElement === document.body;
      if (isLost && trigger instanceof HTMLElement) trigger.focus({ preventScroll: true });
    },
    [trigger],
  );
  return <span ref={place} hidden />;
};
