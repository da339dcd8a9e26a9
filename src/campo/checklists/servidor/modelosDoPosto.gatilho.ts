import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Cliente } from '@/cadastro/tipos'
import { type ComPassado, tudoOQueValeu } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import type { ModeloChecklist } from '../checklistMotor'

/** Os checklists de um posto vão com ele: em nome do cliente de antes, quem só cuida do de agora não os veria. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois?.clienteId && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const modelos = await t.buscar<ModeloChecklist>(`${raiz}/checklists`, { filtros: [['postoId', '==', id]] })
      const { clienteId } = depois!
      const cliente = await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`)
      // O posto pode ter ficado uns dias sem cliente: são ainda do último.
      const deAntes = tudoOQueValeu(antes!, 'clienteId')
      for (const modelo of modelos.filter(dele => dele.clienteId && deAntes.includes(dele.clienteId)))
        t.atualizar(`${raiz}/checklists/${modelo.id}`, { clienteId, clienteNome: cliente?.nome ?? null })
    }),
})
