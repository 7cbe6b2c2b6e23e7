export { GamesScreen } from './games_screen';
export { GameHubScreen } from './hub/game_hub_screen';
export { LocalLudoScreen } from './local_ludo/local_ludo_screen';
export { LudoModes } from './ludo_modes';
export { FallingBlocks } from './puzzles/falling_blocks';
export { Jigsaw } from './puzzles/jigsaw';
export { Maze } from './puzzles/maze';
export { ServerLudoScreen } from './server_ludo/server_ludo_screen';
