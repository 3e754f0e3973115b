import Mail from 'lucide-react/icons/mail';
import {
  Checkbox,
  DatePicker,
  Input,
  InputNumber,
  InputPassword,
  InputTextArea,
  Radio,
  RadioGroup,
  RangePicker,
  Select,
  Switch,
  TickBox,
} from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const months = [
  { value: 'april', label: 'April' },
  { value: 'may', label: 'May' },
  { value: 'june', label: 'June' },
];

const Fields = () => (
  <>
    <Specimen name="Input">
      <Sample name="placeholder">
        <Input aria-label="Client name" placeholder="Client name" />
      </Sample>
      <Sample name="prefix, allowClear">
        <Input
          aria-label="E-mail"
          prefix={<Mail size={14} aria-hidden />}
          allowClear
          defaultValue="asha@example.in"
        />
      </Sample>
      <Sample name='status="error"'>
        <Input aria-label="PAN" status="error" defaultValue="ABCDE1234" />
      </Sample>
      <Sample name="disabled">
        <Input aria-label="Firm" disabled defaultValue="Rao & Associates" />
      </Sample>
      <Sample name='className="h-8"'>
        <Input aria-label="Lower" className="h-8" defaultValue="32 px high" />
      </Sample>
    </Specimen>
    <Specimen name="InputPassword">
      <Sample name="defaultValue">
        <InputPassword aria-label="Password" defaultValue="secret" />
      </Sample>
      <Sample name="disabled">
        <InputPassword aria-label="Old password" disabled defaultValue="secret" />
      </Sample>
    </Specimen>
    <Specimen name="InputNumber">
      <Sample name="defaultValue">
        <InputNumber aria-label="Amount" defaultValue={1250} />
      </Sample>
      <Sample name="prefix, min, max">
        <InputNumber aria-label="Days" prefix="₹" min={1} max={365} defaultValue={30} />
      </Sample>
      <Sample name="disabled">
        <InputNumber aria-label="Tax" disabled defaultValue={18} />
      </Sample>
    </Specimen>
    <Specimen name="InputTextArea">
      <Sample name="rows={3}" className="w-72">
        <InputTextArea aria-label="Note" rows={3} placeholder="Add a note" />
      </Sample>
      <Sample name='status="error", showCount' className="w-72">
        <InputTextArea aria-label="Reason" rows={3} status="error" showCount maxLength={200} />
      </Sample>
    </Specimen>
    <Specimen name="Select">
      <Sample name="options" className="w-44">
        <Select aria-label="Month" className="w-full" options={months} defaultValue="april" />
      </Sample>
      <Sample name="placeholder, allowClear, showSearch" className="w-60">
        <Select
          aria-label="Search a month"
          className="w-full"
          options={months}
          placeholder="Choose"
          allowClear
          showSearch
        />
      </Sample>
      <Sample name='mode="multiple"' className="w-72">
        <Select
          aria-label="Months"
          className="w-full"
          mode="multiple"
          options={months}
          defaultValue={['april', 'may']}
        />
      </Sample>
      <Sample name="disabled" className="w-44">
        <Select aria-label="Closed month" className="w-full" disabled options={months} defaultValue="june" />
      </Sample>
    </Specimen>
    <Specimen name="DatePicker and RangePicker">
      <Sample name="DatePicker">
        <DatePicker aria-label="Due date" format="DD-MM-YYYY" />
      </Sample>
      <Sample name="DatePicker disabled">
        <DatePicker aria-label="Filed on" disabled />
      </Sample>
      <Sample name="RangePicker">
        <RangePicker aria-label="Period" format="DD-MM-YYYY" />
      </Sample>
    </Specimen>
    <Specimen name="Checkbox, Radio, RadioGroup and Switch">
      <Sample name="Checkbox">
        <Checkbox defaultChecked>Remember me</Checkbox>
        <Checkbox>Not chosen</Checkbox>
        <Checkbox indeterminate>Some</Checkbox>
        <Checkbox disabled>Disabled</Checkbox>
      </Sample>
      <Sample name="TickBox">
        <TickBox aria-label="Off" />
        <TickBox aria-label="On" defaultChecked />
        <TickBox aria-label="Partly" indeterminate />
      </Sample>
      <Sample name="Radio">
        <Radio defaultChecked>Chosen</Radio>
        <Radio disabled>Disabled</Radio>
      </Sample>
      <Sample name="RadioGroup">
        <RadioGroup defaultValue="april" options={months} />
      </Sample>
      <Sample name="Switch">
        <div className="flex items-center gap-3">
          <Switch aria-label="On" defaultChecked />
          <Switch aria-label="Off" />
          <Switch aria-label="Small" size="small" defaultChecked />
          <Switch aria-label="Loading" loading />
          <Switch aria-label="Disabled" disabled />
        </div>
      </Sample>
    </Specimen>
  </>
);

export default Fields;
