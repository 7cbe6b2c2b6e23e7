/** Serial numbers of the hardware, as servers know them from desktops. No page can read any. */
export const Device = {
  BaseBoardID: '',
  BiosID: '',
  ProcessorID: '',
  DiskDriveID: '',
  OSNumber: '',
} as const;
