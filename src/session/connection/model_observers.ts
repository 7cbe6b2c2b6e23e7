/*
 * Starts the app's model observers once, when the module is first imported. Each one comes from
 * the feature it serves and takes no arguments. What it returns is dropped, so nothing here can
 * stop an observer again.
 */
import { followCalls } from '../calls/call_lifecycle';
import { followOpenMicrophone } from '../calls/one_open_microphone';
import { followCameraPolicy } from '../cameras/camera_messages';
import { followDepartures } from '../cameras/departures';
import { followOwnCamera } from '../cameras/own_camera';
import { followIgnoredViewers } from '../cameras/viewers';
import { followNewcomers } from '../chat/auto_welcome';
import { followPeers } from '../chat/conversation_peers';
import { followMentions } from '../chat/mentions';
import { followOtherPage } from '../chat/outbox';
import { followReading } from '../chat/private_messages';
import { followInvitations } from '../games/invitations';
import { followOwnTurn } from '../mic/turn_effects';
import { followOwnState } from '../own_state';
import { followOwnRank } from '../room/door_queue';

/**
 * Observers that react to model changes for as long as the app runs. None of them may rely on running after
 * another.
 */
const OBSERVERS: readonly (() => void)[] = [
  followPeers,
  followOtherPage,
  followReading,
  followOwnState,
  followMentions,
  followCalls,
  followOpenMicrophone,
  followOwnTurn,
  followDepartures,
  followIgnoredViewers,
  followOwnCamera,
  followCameraPolicy,
  followOwnRank,
  followInvitations,
  followNewcomers,
];

// An observer must not throw while it starts: the loop would end, and the ones after it would not
// run.
for (const start of OBSERVERS) start();
