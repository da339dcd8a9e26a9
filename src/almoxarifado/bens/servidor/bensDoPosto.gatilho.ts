import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Posto } from '@/escalas/tipos'
import type { Ativo } from '../../tipos'
import { refazerFicha } from './refazerFicha'

/** Os bens vão com o posto: quem cuida do cliente novo só os via depois de alguém lhes mexer. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && (antes.clienteId || null) !== (depois.clienteId || null),
  async executar({ ambiente, id }, { banco }) {
    const filtros: ['postoBaseId', '==', string][] = [['postoBaseId', '==', id]]
    for (const bem of await banco.buscar<Ativo>(`orgs/${ambiente}/ativos`, { filtros }))
      await refazerFicha(banco, ambiente, bem.id)
  },
})
