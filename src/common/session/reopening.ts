/**
 * Whether the open screen is being opened anew, because the user's rights have changed. The router's guard then asks
 * nothing, as unsaved text is put back. In a file of its own, as the first screen needs nothing else of this.
 */
export const reopening = { isOn: false };
