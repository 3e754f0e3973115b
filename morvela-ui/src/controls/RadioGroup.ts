import { Radio } from 'antd';

export const RadioGroup = Radio.Group;
