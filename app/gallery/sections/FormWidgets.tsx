import { Button, Select } from '@morvela/ui';
import { Sample, Specimen } from '@morvela/ui/gallery/Specimen.tsx';
import { type ComponentProps, useState } from 'react';
import { todayDate } from '../../src/renderer/src/formatters/dates.ts';
import { AssetUpload } from '../../src/renderer/src/assets/AssetUpload.tsx';
import { FORM_SELECT_POPUP } from '../../src/renderer/src/widgets/formSelectPopup.ts';
import { FutureDatePicker } from '../../src/renderer/src/widgets/FutureDatePicker.tsx';
import { MessageComposer } from '../../src/renderer/src/widgets/MessageComposer.tsx';
import { SettingsSection } from '../../src/renderer/src/widgets/SettingsSection.tsx';
import { ToggleRow } from '../../src/renderer/src/widgets/ToggleRow.tsx';
import { ENDLESS_FILE } from '../uploadAnswers.ts';

const nothing = () => undefined;

const DueDate = ({
  initial = '',
  ...look
}: {
  initial?: string;
  disabled?: boolean;
  placeholder?: string;
}) => {
  const [day, setDay] = useState(initial);
  return <FutureDatePicker {...look} value={day} onChange={setDay} />;
};

const Upload = ({ value, ...look }: Partial<ComponentProps<typeof AssetUpload>>) => {
  const [key, setKey] = useState(value);
  return <AssetUpload {...look} value={key} onChange={setKey} />;
};

const endless = new File(['pdf'], ENDLESS_FILE, { type: 'application/pdf' });
const deed = new File(['pdf'], 'deed.pdf', { type: 'application/pdf' });
const picture = new File(['png'], 'picture.png', { type: 'image/png' });

const uploadLooks = { button: {}, compact: { compact: true }, dropzone: { dropzone: true } };

const Composer = ({
  initial = '',
  ...look
}: { initial?: string } & Partial<ComponentProps<typeof MessageComposer>>) => {
  const [text, setText] = useState(initial);
  return (
    <MessageComposer
      placeholder="Write a message"
      value={text}
      onChange={setText}
      onSend={() => setText('')}
      hasContent={text.trim() !== ''}
      {...look}
    />
  );
};

const Toggle = ({ label, description }: { label: string; description?: string }) => {
  const [enabled, setEnabled] = useState(true);
  return <ToggleRow setting={{ key: label, label, description, enabled }} onChange={setEnabled} />;
};

const FormWidgets = () => (
  <>
    <Specimen name="FutureDatePicker">
      <Sample name="value" className="w-44">
        <DueDate initial={todayDate()} />
      </Sample>
      <Sample name="without a value" className="w-44">
        <DueDate />
      </Sample>
      <Sample name="placeholder" className="w-44">
        <DueDate placeholder="Due date" />
      </Sample>
      <Sample name="disabled" className="w-44">
        <DueDate initial={todayDate()} disabled />
      </Sample>
    </Specimen>
    <Specimen name="FORM_SELECT_POPUP">
      <Select
        aria-label="Return"
        className="w-44"
        classNames={FORM_SELECT_POPUP}
        placeholder="Choose"
        options={['GSTR-1', 'GSTR-3B', 'GSTR-9'].map(value => ({ value }))}
      />
    </Specimen>
    {Object.entries(uploadLooks).map(([name, look]) => (
      <Specimen key={name} name={`AssetUpload ${name}`}>
        <Sample name="idle">
          <Upload {...look} />
        </Sample>
        <Sample name="uploading">
          <Upload {...look} incomingFile={endless} />
        </Sample>
        <Sample name="disabled">
          <Upload {...look} disabled />
        </Sample>
        <Sample name="refused">
          <Upload {...look} incomingFile={picture} />
        </Sample>
      </Specimen>
    ))}
    <Specimen name="AssetUpload with a file">
      <Sample name="uploaded">
        <Upload incomingFile={deed} />
      </Sample>
      <Sample name="value">
        <Upload value="firm/lease" />
      </Sample>
      <Sample name="disabled">
        <Upload value="firm/lease" disabled />
      </Sample>
    </Specimen>
    <Specimen name="SettingsSection, ToggleRow" stacked>
      <Sample name="title, subtitle, action">
        <SettingsSection title="Huddles" subtitle="Calls between colleagues" action={<Button>Save</Button>}>
          <Toggle label="Allow huddles" description="Staff can start audio calls." />
          <Toggle label="Record every call" />
        </SettingsSection>
      </Sample>
      <Sample name="isFlush">
        <SettingsSection isFlush>
          <p className="m-0 bg-neutral-100 p-3">Draws its own edges</p>
        </SettingsSection>
      </Sample>
    </Specimen>
    <Specimen name="MessageComposer">
      <Sample name="without a text" className="w-80">
        <Composer />
      </Sample>
      <Sample name="value, onAttach" className="w-80">
        <Composer initial={'The register is attached.\nTwo invoices are missing.'} onAttach={nothing} />
      </Sample>
      <Sample name="isAttaching" className="w-80">
        <Composer initial="The register" onAttach={nothing} isAttaching />
      </Sample>
      <Sample name="isSending" className="w-80">
        <Composer initial="The register" onAttach={nothing} isSending />
      </Sample>
      <Sample name="disabled" className="w-80">
        <Composer onAttach={nothing} disabled />
      </Sample>
    </Specimen>
  </>
);

export default FormWidgets;
