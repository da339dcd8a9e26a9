/*
 * When a person's leaving date is set, moved or removed, finds their extras dated after the
 * earlier of the two dates and has acertarExtra settle them one at a time.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Extra } from '../../tipos'
import { acertarExtra } from './acertarExtra'

const saidaDe = (ficha: Funcionario | null) => (ficha && dataDaSaida(ficha)) ?? ''

/** A cobertura marcada para depois da saída não se paga; desfeita a saída, volta a valer. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) => !!antes && !!depois && saidaDe(antes) !== saidaDe(depois),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    // The missing date is dropped before sorting: moved from 20 to 10 March, the search starts
    // after the 10th; just set or undone, the one date there is serves.
    const [primeira = ''] = [saidaDe(antes), saidaDe(depois)].filter(Boolean).sort()
    const extras = await banco.buscar<Extra>(`orgs/${ambiente}/extras`, {
      filtros: [
        ['funcionarioId', '==', id],
        ['data', '>', primeira],
      ],
    })
    for (const extra of extras) await acertarExtra(banco, ambiente, extra.id, em)
  },
})
