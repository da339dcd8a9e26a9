import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ComPassado, desdeQuandoMudou, naData, tudoOQueValeu } from '@/data/passado/passado'
import { gravarAosPoucos } from '@/data/servidor/gravarAosPoucos'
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
    // Os checklists no fim: é por eles que se sabe o que ainda falta passar.
    for (const [colecao, porOnde] of [
      ['checklists_acoes', 'execId'],
      ['checklists_assinaturas', CAMPO_ID],
      ['checklists_execucoes', CAMPO_ID],
    ] as const) {
      const deles = await banco.buscar<{ execId?: string }>(`${raiz}/${colecao}`, { filtros: [[porOnde, 'in', ids]] })
      await gravarAosPoucos(banco, deles, (lote, { id: dele, execId = dele }) =>
        lote.atualizar(`${raiz}/${colecao}/${dele}`, { clienteId: passaram.get(execId) ?? null }),
      )
    }
  },
})
