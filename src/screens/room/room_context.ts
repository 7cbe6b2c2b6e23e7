import { createContext, useContext } from 'react';
import type { RoomController } from './room_controller';

export const RoomContext = createContext<RoomController | null>(null);

/** The controller of the room whose screen the component is on. */
export function useRoom(): RoomController {
  const room = useContext(RoomContext);
  if (!room) throw new Error('There is no room around this component.');
  return room;
}
