import { message, notification } from 'antd';
import '../theme/ControlKit.tsx';

message.config({ top: 80, duration: 5, maxCount: 3 });

// Named here, since a fetch of the whole control kit would bring all of it.
export { message, notification };
