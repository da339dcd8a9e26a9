/*
 * Hands an open record to aplicarAoRegistro when it is created, reopened or changes a field that
 * decides whose values it takes.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { alcanceDoRegistro, alcancesDaCentral } from '@/data/contador/mapeamentos'
import { entradasDoAlcance, estaEmAberto } from '../camposDoRegistro'
import { lerCampo, type RegistroGerenciado } from '../traducoes'

const DE_QUEM_SAO_OS_VALORES = ['empresaId', 'fiscal.servicoId']

/** O registro novo, reaberto ou passado a outra empresa recebe os valores em vigor. */
export default gatilho<RegistroGerenciado>({
  colecao: [...new Set(Object.values(alcancesDaCentral).map(({ colecao }) => colecao))],
  quando({ colecao, antes, depois }) {
    // On deletion depois is null and the answer is false, which is why executar can assert both
    // the record and its scope.
    const alcance = depois && alcanceDoRegistro(colecao, depois.id)
    if (!alcance || !entradasDoAlcance(alcance).length || !estaEmAberto(alcance, depois)) return false
    // lerCampo turns a missing field into null, so going from absent to null does not count as a
    // change.
    return (
      !antes ||
      !estaEmAberto(alcance, antes) ||
      DE_QUEM_SAO_OS_VALORES.some(campo => lerCampo(antes, campo) !== lerCampo(depois, campo))
    )
  },
  async executar({ ambiente, colecao, id, depois }, { banco }) {
    const { aplicarAoRegistro } = await import('./aplicarValores')
    await aplicarAoRegistro(banco, ambiente, alcanceDoRegistro(colecao, id)!, depois!)
  },
})
