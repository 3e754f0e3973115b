import { fakeBackend } from '../src/renderer/src/testing/fakeBackend.ts';
import './gallery.css';
import { Gallery } from '@morvela/ui/gallery/Gallery.tsx';
import { type ComponentType, StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { AppProviders } from '../src/renderer/src/app/AppProviders.tsx';
import { ControlKit } from '../src/renderer/src/theme/ControlKit.tsx';
import { uploadAnswers } from './uploadAnswers.ts';

fakeBackend(uploadAnswers);

const widgets = import.meta.glob<ComponentType>('./sections/*.tsx', { eager: true, import: 'default' });

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <ControlKit>
      <AppProviders>
        <Gallery widgets={widgets} />
      </AppProviders>
    </ControlKit>
  </StrictMode>,
);
