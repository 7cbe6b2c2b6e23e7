// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts';
import { createRoot } from 'react-dom/client';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { MyApp } from './my_app';
import { loadHome } from './routes';
import { startUp } from './start_up';

usePlatform(webPlatform());
await startUp();
createRoot(document.getElementById('root')!).render(<MyApp />);

// While the splash shows, the home screen loads; only then is the app kept for bad networks.
await loadHome().catch(() => {});
if (import.meta.env.PROD) void navigator.serviceWorker?.register('/service_worker.js');
