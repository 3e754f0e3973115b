import { ThemeProvider } from '@morvela/ui';
import { ConfigProvider, message } from 'antd';

// These stand outside the page's own tree, so they get the theme here.
ConfigProvider.config({ holderRender: children => <ThemeProvider>{children}</ThemeProvider> });

message.config({ top: 80, duration: 5, maxCount: 3 });

export { message };
