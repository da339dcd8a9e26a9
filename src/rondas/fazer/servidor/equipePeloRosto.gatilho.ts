/*
 * Rebuilds teams when a face record in biometria changes.
 */
import { gatilhoDosRostos } from './gatilhoDosRostos'

export default gatilhoDosRostos('biometria')
