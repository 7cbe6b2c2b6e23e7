import { createRoot } from 'react-dom/client';
import { MyApp } from './my_app';
import { startUp } from './start_up';
import './fonts';
import './theme.css';

await startUp();
createRoot(document.getElementById('root')!).render(<MyApp />);
