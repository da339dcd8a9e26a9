/*
 * Once an absence record changes, it updates that person's eSocial absences, then tries again what
 * was held up for them.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { mudaOsAfastamentos, REGISTROS_DOS_AFASTAMENTOS, type RegistroDeAfastamento } from '../registrosDosAfastamentos'

export default gatilho<RegistroDeAfastamento>({
  colecao: REGISTROS_DOS_AFASTAMENTOS,
  quando: mudaOsAfastamentos,
  async executar({ ambiente, antes, depois }, { banco }) {
    const { acompanharAfastamentos } = await import('./acompanharAfastamentos')
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    // When a record moves from one person to another, both are handled; the Set drops repeats, and
    // a missing side is skipped.
    for (const funcionarioId of new Set([antes?.funcionarioId, depois?.funcionarioId]))
      if (funcionarioId) {
        await acompanharAfastamentos(banco, ambiente, funcionarioId)
        await tentarDeNovo(banco, ambiente, ['funcionarioId', '==', funcionarioId])
      }
  },
})
