/** Draws a picture in place of one from a camera. */
export async function drawPicture(): Promise<Blob> {
  const canvas = new OffscreenCanvas(1024, 768);
  const context = canvas.getContext('2d')!;
  const hue = Math.floor(Math.random() * 360);
  context.fillStyle = `hsl(${hue} 40% 45%)`;
  context.fillRect(0, 0, 1024, 768);
  context.fillStyle = '#fff';
  context.font = '64px system-ui';
  context.fillText(new Date().toLocaleTimeString('en-US'), 320, 400);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 });
}

/** In place of the phone's photos, lets the user choose a file of the computer. */
export const chooseFile = () =>
  new Promise<Blob | undefined>((done) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
    input.addEventListener('change', () => done(input.files?.[0]));
    input.addEventListener('cancel', () => done(undefined));
    input.click();
  });
