/** Serial numbers of the hardware, as servers know them from desktops. No page can read any. */
export const hardware = {
  boardId: '',
  biosId: '',
  processorId: '',
  diskId: '',
  systemId: '',
} as const;
