/*
 * Lists the installs whose installation type is known, with the type as the first column.
 */
import { INSTALLER, INSTALLER_EMAIL, installsBy, SALESPERSON, SALESPERSON_EMAIL, TYPE } from './installs';

export default installsBy('installation_type', 'Installs By Type', [
  TYPE,
  INSTALLER,
  INSTALLER_EMAIL,
  SALESPERSON,
  SALESPERSON_EMAIL,
]);
