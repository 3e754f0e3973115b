import { Modal as AntModal, type ModalProps } from 'antd';

/** Many people click everything twice. The second click lands beside the dialog that the first one opened. */
export const Modal = ({ onCancel, ...rest }: ModalProps) => (
  <AntModal {...rest} onCancel={event => event.detail < 2 && onCancel?.(event)} />
);
