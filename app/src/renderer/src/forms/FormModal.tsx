import { Alert, Button, type ButtonVariant, cn, Modal } from '@morvela/ui';
import {
  type ComponentProps,
  type FormEventHandler,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { focusFirstField } from './focusFirstField.ts';
import { mayLeave } from './leaving.ts';
import { stayInField } from './stayInField.ts';

type Props = {
  open: boolean;
  onClose: () => void;
  icon: ReactNode;
  title: string;
  width: number;
  /** Why the last attempt failed. It stands by the buttons while the form scrolls. */
  error: string;
  onErrorClose: () => void;
  onSubmit: FormEventHandler<HTMLFormElement>;
  /** Another dialog lies over this one, which would otherwise hold on to the focus. */
  isCovered?: boolean;
  className?: string;
  children: ReactNode;
} & (UsualButtons | OwnButtons);

type UsualButtons = {
  isSubmitting: boolean;
  /** The form can't be sent as it stands: its button waits. */
  isBlocked?: boolean;
  submitLabel: string;
  submitVariant?: ButtonVariant;
  cancelLabel: string;
  /** Buttons in place of these, for when the form is done. */
  footer?: ReactNode;
  formId?: undefined;
};

/** For a form that can be sent in several ways: the buttons name it by its id. */
type OwnButtons = { footer: ReactNode; formId: string } & {
  [Name in Exclude<keyof UsualButtons, 'footer' | 'formId'>]?: undefined;
};

/** A dialog around one form. */
export const FormModal = ({
  open,
  onClose,
  icon,
  title,
  width,
  error,
  onErrorClose,
  onSubmit,
  isSubmitting,
  isBlocked = false,
  submitLabel,
  submitVariant = 'primary',
  cancelLabel,
  footer,
  formId: givenId,
  isCovered = false,
  className,
  children,
}: Props) => {
  const ownId = useId();
  const formId = givenId ?? ownId;
  const [isInUse, setIsInUse] = useState(false);
  const markUse = () => setIsInUse(true);
  // The key is easily hit once too often, say after a list was closed with it.
  const cancel = async ({ type }: { type: string }) => {
    if (type !== 'keydown' || (await mayLeave(document.getElementById(formId)))) onClose();
  };
  return (
    <Modal
      open={open}
      onCancel={event => void cancel(event)}
      destroyOnHidden
      focusable={{ trap: !isCovered }}
      width={width}
      // Clear of the title bar, and with as much room for the form as the window has.
      className="top-15"
      // A click beside the dialog would throw away what was typed or chosen; it may only be meant to close a list.
      mask={{ closable: !isInUse }}
      classNames={{ body: cn('flex max-h-[calc(100vh-200px)] flex-col p-0', className) }}
      title={
        <span className="flex items-center gap-2 [&>svg]:size-4.5 [&>svg]:text-primary-600">
          {icon}
          {title}
        </span>
      }
      footer={
        <div className="flex justify-end gap-2">
          {footer ?? (
            <>
              <Button disabled={isSubmitting} onMouseDown={stayInField} onClick={onClose}>
                {cancelLabel}
              </Button>
              <Button
                variant={submitVariant}
                htmlType="submit"
                form={formId}
                loading={isSubmitting}
                disabled={isBlocked}
                onMouseDown={stayInField}
              >
                {submitLabel}
              </Button>
            </>
          )}
        </div>
      }
    >
      <DialogForm id={formId} onSubmit={onSubmit} onInput={markUse} onClick={markUse}>
        {children}
      </DialogForm>
      {error && <Alert type="error" message={error} closable onClose={onErrorClose} className="mx-6 mb-4" />}
    </Modal>
  );
};

const DialogForm = (props: ComponentProps<'form'>) => {
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => {
    focusFirstField(form.current);
  }, []);
  return (
    <form
      {...props}
      ref={form}
      noValidate
      // A field that gets the focus comes into sight with its label and its error.
      className="min-h-0 flex-1 scroll-py-14 overflow-y-auto px-6 py-5"
    />
  );
};
