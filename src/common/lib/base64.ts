/** Encodes a file in Base64. */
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

/** Encodes a text in Base64. Works with all letters, unlike `btoa`. */
export const textToBase64 = (text: string) => btoa(String.fromCharCode(...new TextEncoder().encode(text)));
