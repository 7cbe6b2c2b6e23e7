// The theme comes first: what a component says of itself counts more.
import './theme.css';
import './fonts.css';
import { createRoot } from 'react-dom/client';
import { usePlatform } from '../platform/platform';
import { webPlatform } from '../platform/web/web_platform';
import { MyApp } from './my_app';
import { loadHome } from './routes';
import { startUp } from './start_up';

usePlatform(webPlatform());
await startUp();
createRoot(document.getElementById('root')!).render(<MyApp />);

// While the splash shows, the home screen and its rooms load; only then is the app kept for bad
// networks.
await Promise.allSettled([loadHome(), loadRooms()]);
if (import.meta.env.PROD) void navigator.serviceWorker?.register('/service_worker.js');

async function loadRooms(): Promise<void> {
  const { RoomsCtrl } = await import('../screens/home/rooms/rooms_ctrl');
  await RoomsCtrl.current.open();
}
