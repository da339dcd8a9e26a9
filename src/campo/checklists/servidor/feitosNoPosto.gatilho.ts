import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ComPassado, desdeQuandoMudou, naData, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { ExecucaoChecklist } from '../checklistMotor'

/** Dito tarde que o posto passou a outro cliente, vai com ele o que já se conferiu desde então. O que se mandou fica mandado. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && !!desdeQuandoMudou(antes, depois, 'clienteId'),
  async executar({ ambiente, id, antes, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const posto = await banco.ler<Posto & ComPassado>(`${raiz}/postos/${id}`)
    const desde = posto && desdeQuandoMudou(antes!, posto, 'clienteId')
    // O que já se conferiu no próprio dia da mudança foi para quem o tinha nessa hora.
    if (!desde || desde === diaNoFuso(em)) return
    const feitos = await banco.buscar<ExecucaoChecklist>(`${raiz}/checklists_execucoes`, {
      filtros: [
        ['clienteId', 'in', tudoOQueValeu(antes!, 'clienteId').map(clienteId => clienteId || null)],
        ['data', '>=', desde],
        ['postoId', '==', id],
      ],
    })
    const clienteEm = (como: Posto, { data }: ExecucaoChecklist) => naData(como, data).clienteId || null
    const passaram = new Map(
      feitos
        .filter(feito => feito.clienteId === clienteEm(antes!, feito))
        .map(feito => [feito.id, clienteEm(posto, feito)]),
    )
    const ids = [...passaram.keys()]
    const lote = banco.lote()
    for (const [colecao, porOnde] of [
      ['checklists_execucoes', CAMPO_ID],
      ['checklists_assinaturas', CAMPO_ID],
      ['checklists_acoes', 'execId'],
    ] as const)
      for (const dele of await banco.buscar<{ execId?: string }>(`${raiz}/${colecao}`, {
        filtros: [[porOnde, 'in', ids]],
      }))
        lote.atualizar(`${raiz}/${colecao}/${dele.id}`, { clienteId: passaram.get(dele.execId ?? dele.id) ?? null })
    await banco.escrever(lote)
  },
})
