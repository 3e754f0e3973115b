import { message } from 'antd';
import './ControlKit.tsx';

message.config({ top: 80, duration: 5, maxCount: 3 });

export { message };
