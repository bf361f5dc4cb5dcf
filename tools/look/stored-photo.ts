// stored-photo.ts: a photo for designed people's faces, as if the player had chosen one earlier.

export function storePhoto(): void {
  const canvas = Object.assign(document.createElement('canvas'), { width: 256, height: 256 });
  const pen = canvas.getContext('2d');
  if (!pen) return;
  pen.fillStyle = '#5b8fb0';
  pen.fillRect(0, 0, 256, 256);
  pen.fillStyle = '#f0c35a';
  pen.beginPath();
  pen.arc(128, 128, 100, 0, 2 * Math.PI);
  pen.fill();
  pen.fillStyle = '#222';
  pen.font = '900 90px sans-serif';
  pen.textAlign = 'center';
  pen.fillText(':R)', 128, 160); // tells left from right
  localStorage.setItem('quv.yoxi.photo', canvas.toDataURL('image/jpeg'));
}
