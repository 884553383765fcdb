/** The bytes of a file as text. */
export const toBase64 = (file: Blob) =>
  new Promise<string>((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => {
      const url = reader.result as string;
      done(url.slice(url.indexOf(',') + 1));
    };
    reader.onerror = () => fail(reader.error!);
    reader.readAsDataURL(file);
  });

/** Of a text, whatever letters it has. */
export const textToBase64 = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
