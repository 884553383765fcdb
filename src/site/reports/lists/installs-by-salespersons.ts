/*
 * Lists the installs whose salesperson is known, with the salesperson's columns before the
 * installer's.
 */
import { INSTALLER, INSTALLER_EMAIL, installsBy, SALESPERSON, SALESPERSON_EMAIL, TYPE } from './installs';

export default installsBy('sales_person_full_name', 'Installs By Saleperson', [
  SALESPERSON,
  SALESPERSON_EMAIL,
  INSTALLER,
  INSTALLER_EMAIL,
  TYPE,
]);
