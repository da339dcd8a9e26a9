import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Turno } from '../../tipos'
import { acertarExtra } from './acertarExtra'

/** O freelancer que o DP dá por presente na ficha, sem batidas, recebe a diária como se as tivesse. */
export default gatilho<AjusteDeFrequencia>({
  colecao: 'frequencia_ajustes',
  quando: ({ antes, depois }) => antes?.status !== depois?.status,
  async executar({ ambiente, antes, depois, em }, { banco }) {
    const { funcionarioId, data } = (depois ?? antes)!
    const doDia = await banco.buscar<Turno>(`orgs/${ambiente}/turnos`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['data', '==', data],
      ],
    })
    for (const { id } of doDia) await acertarExtra(banco, ambiente, id, em)
  },
})
