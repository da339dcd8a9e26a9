import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { type ComPassado, desdeQuandoMudou } from '@/data/passado/passado'
import { gravarAosPoucos } from '@/data/servidor/gravarAosPoucos'
import type { Posto } from '@/escalas/tipos'
import type { VisitaSemTrilha } from '../../acompanhar/periodo/visitaSemTrilha'
import { locaisDasParadas } from '../regrasDeGravacao'
import type { RotaDeVisita } from '../tipos'
import { clientesDoDia } from './clientesDoDia'

/** O relatório da visita sai com o cliente que a parada diz: com o de antes, o de agora leria o nome e o telefone dele. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && !!desdeQuandoMudou(antes, depois, 'clienteId'),
  async executar({ ambiente, id, antes }, meios) {
    // Quem acompanha as rotas não tem nada de novo a saber.
    const banco = meios.banco.semGatilhos()
    const raiz = `orgs/${ambiente}`
    const posto = await banco.ler<Posto & ComPassado>(`${raiz}/postos/${id}`)
    const desde = posto && desdeQuandoMudou(antes!, posto, 'clienteId')
    if (!desde) return
    const cliente = posto.clienteId ? await banco.ler<Cliente>(`${raiz}/clientes/${posto.clienteId}`) : null
    const doCliente = { clienteId: posto.clienteId || null, clienteNome: cliente?.nome ?? null }
    await banco.transacao(async t => {
      const rotas = await t.buscar<RotaDeVisita>(`${raiz}/rotas_visitas`, {
        filtros: [['postosIds', 'array-contains', id]],
      })
      for (const rota of rotas) {
        const paradas = rota.paradas.map(parada => (parada.postoId === id ? { ...parada, ...doCliente } : parada))
        t.atualizar(`${raiz}/rotas_visitas/${rota.id}`, { paradas, ...locaisDasParadas(paradas) })
      }
    })
    const feitas = await banco.buscar<VisitaSemTrilha>(`${raiz}/visitas_sem_trilha`, {
      filtros: [
        ['data', '>=', desde],
        ['postosIds', 'array-contains', id],
      ],
    })
    const clientesDe = await clientesDoDia(banco, raiz, feitas)
    await gravarAosPoucos(banco, feitas, (lote, feita) =>
      lote.atualizar(`${raiz}/visitas_execucoes/${feita.id}`, { clientesIds: clientesDe(feita) }),
    )
  },
})
