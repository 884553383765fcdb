/*
 * Gives the file name of the programming guide and of the installation guide for a panel or
 * communicator model. Both tables carry the folder's address beside the names, so a caller needs
 * only a table and a model. Models that share a guide repeat its file name.
 */
import type { ByModel } from './panel-models';
import { PROPS } from './props';

/**
 * Checked with `satisfies`: a misspelt model fails to compile, while the exported type still takes
 * any string as a key.
 */
type Guides = ByModel<string> & { readonly uri: string };

const uri = PROPS.documentsUri;

/** File names by model of panel or communicator. The address of a guide is `uri` followed by the name. */
export const PROGRAMMING_GUIDE: Readonly<Record<string, string>> = {
  uri,
  ZNL: 'znl-programming.pdf',
  ZNLC: 'znl-programming.pdf',
  ZNLN: 'znln-programming.pdf',
  'ZNLN-WIFI': 'znln-programming.pdf',
  SkyvaneV: 'skyvanev.pdf',
  SkyvaneVZ: 'skyvanev.pdf',
  NetvaneV: 'netvanev.pdf',
  Twinvane: 'twinvane.pdf',
  ZN20: 'zn20-programming.pdf',
  ZN40: 'zn20-programming.pdf',
  ZNLP: 'znlp.pdf',
  ZNLtouch: 'znltouch-programming.pdf',
  ZQ180: 'zq-programming.pdf',
  ZQ380: 'zq-programming.pdf',
  ZQ580: 'zq-programming.pdf',
} satisfies Guides;

export const INSTALL_GUIDE: Readonly<Record<string, string>> = {
  uri,
  ZNL: 'znl-installation.pdf',
  ZNLC: 'znl-installation.pdf',
  ZNLN: 'znln-installation.pdf',
  'ZNLN-WIFI': 'znln-installation.pdf',
  SkyvaneV: 'skyvanev.pdf',
  SkyvaneVZ: 'skyvanev.pdf',
  NetvaneV: 'netvanev.pdf',
  Twinvane: 'twinvane.pdf',
  ZN20: 'zn20-installation.pdf',
  ZN40: 'zn20-installation.pdf',
  ZNLP: 'znlp.pdf',
  ZNLtouch: 'znltouch-installation.pdf',
  ZQ180: 'zq-installation.pdf',
  ZQ380: 'zq-installation.pdf',
  ZQ580: 'zq-installation.pdf',
} satisfies Guides;
