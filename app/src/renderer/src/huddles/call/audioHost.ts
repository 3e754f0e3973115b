let host: HTMLElement | undefined;

/** Where the voices of the others play, out of everybody's sight. */
export const playVoice = (element: HTMLElement) => {
  if (!host) {
    host = document.createElement('div');
    host.hidden = true;
    host.ariaHidden = 'true';
    document.body.append(host);
  }
  host.append(element);
};

export const silenceVoices = () => host?.replaceChildren();
