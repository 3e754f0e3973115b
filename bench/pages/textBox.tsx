import { useState } from 'react';
import { createRoot } from 'react-dom/client';

const TextBox = () => {
  const [text, setText] = useState('');
  return <textarea value={text} onChange={event => setText(event.target.value)} />;
};

createRoot(document.getElementById('root')!).render(<TextBox />);
