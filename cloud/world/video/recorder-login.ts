/** The login that the cloud uses for recorders. Users who may see their pictures get it as well. */
export const recorderLogin = () => ({ username: 'viewer', password: crypto.randomUUID() });
