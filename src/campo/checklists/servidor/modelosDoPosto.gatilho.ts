import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import type { Posto } from '@/escalas/tipos'
import type { ModeloChecklist } from '../checklistMotor'

/** Os checklists de um posto vão com ele: em nome do cliente de antes, quem só cuida do de agora não os veria. */
export default gatilho<Posto>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois?.clienteId && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const modelos = await t.buscar<ModeloChecklist>(`${raiz}/checklists`, { filtros: [['postoId', '==', id]] })
      const { clienteId } = depois!
      const cliente = await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`)
      for (const modelo of modelos.filter(dele => dele.clienteId === antes!.clienteId))
        t.atualizar(`${raiz}/checklists/${modelo.id}`, { clienteId, clienteNome: cliente?.nome ?? null })
    }),
})
