/** How the cloud signs in at recorders. Who may see their pictures is given it. */
export const recorderLogin = () => ({ username: 'viewer', password: crypto.randomUUID() });
