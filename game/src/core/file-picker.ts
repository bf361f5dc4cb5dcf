// file-picker.ts: the browser's own window for choosing files.

export interface Choice {
  accept?: string; // endings with a comma between them; without it any file can be chosen
  folder?: boolean; // all files of a folder, each with its relative path
}

const FORGOTTEN = 60; // s until the field of a window that was closed without a choice goes

/**
 * Works only inside a click or a key press. Some phones open no window for a field that isn't part of the page. Closing
 * the window without a choice calls nothing.
 */
export function pickFiles({ accept = '', folder = false }: Choice, chosen: (files: File[]) => void): void {
  const field = document.createElement('input');
  field.type = 'file';
  field.accept = accept;
  field.webkitdirectory = folder;
  field.style.cssText = 'position:fixed;left:-9999px;opacity:0';
  document.body.append(field);
  const late = setTimeout(() => field.remove(), FORGOTTEN * 1000);
  field.addEventListener('change', () => {
    clearTimeout(late);
    field.remove();
    chosen([...(field.files ?? [])]);
  });
  field.click();
}
