import { createContext, useContext } from 'react';
import type { RoomController } from './room_controller';

export const RoomContext = createContext<RoomController | null>(null);

/** The controller of the room screen that contains the calling component. */
export function useRoom(): RoomController {
  const room = useContext(RoomContext);
  if (!room) throw new Error('useRoom must be used within a RoomContext.');
  return room;
}
