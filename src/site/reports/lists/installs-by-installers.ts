/*
 * Lists the installs whose installer is known, with the installer's columns first and the
 * salesperson's after them.
 */
import { INSTALLER, INSTALLER_EMAIL, installsBy, SALESPERSON, SALESPERSON_EMAIL, TYPE } from './installs';

export default installsBy('primary_installer_full_name', 'Installs By Installers', [
  INSTALLER,
  INSTALLER_EMAIL,
  { ...SALESPERSON, label: 'Saleperson' },
  SALESPERSON_EMAIL,
  TYPE,
]);
