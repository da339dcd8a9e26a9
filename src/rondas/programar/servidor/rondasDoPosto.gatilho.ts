import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type ComPassado, desdeQuandoVale } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { Ronda } from '../../tipos'

/** As rondas vão com o posto: o cliente que o teve não recebe as noites do seguinte. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const posto = await t.ler<Posto & ComPassado>(`${raiz}/postos/${id}`)
      if (!posto) return
      const rondas = await t.buscar<Ronda>(`${raiz}/rondas`, { filtros: [['postoId', '==', id]] })
      const { clienteId } = posto
      const valeDesde = desdeQuandoVale(posto, 'clienteId')
      for (const ronda of rondas.filter(uma => uma.clienteId === antes!.clienteId))
        t.atualizar(`${raiz}/rondas/${ronda.id}`, { clienteId: clienteId || null, valeDesde })
    }),
})
