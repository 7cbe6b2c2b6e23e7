/** Ignores files that are dropped on the page. Otherwise, the browser would open them. */
export function ignoreDroppedFiles(): void {
  const ignoreFiles = (event: DragEvent) => {
    if (!event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'none';
  };
  window.addEventListener('dragover', ignoreFiles);
  window.addEventListener('drop', ignoreFiles);
}
