import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type ComPassado, desdeQuandoVale } from '@/data/passado/passado'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'

/** Os postos vão com o contrato: no cliente de antes, a medição do de agora não acharia nenhum. */
export default gatilho<Contrato>({
  colecao: 'contratos',
  quando: ({ antes, depois }) => !!antes?.clienteId && !!depois?.clienteId && antes.clienteId !== depois.clienteId,
  executar: ({ ambiente, id, antes }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const contrato = await t.ler<Contrato & ComPassado>(`${raiz}/contratos/${id}`)
      if (!contrato) return
      const { clienteId } = contrato
      const valeDesde = desdeQuandoVale(contrato, 'clienteId')
      const postos = await t.buscar<Posto>(`${raiz}/postos`, { filtros: [['clienteId', '==', antes!.clienteId]] })
      for (const posto of postos.filter(({ contratoId }) => contratoId === id)) {
        t.atualizar(`${raiz}/postos/${posto.id}`, { clienteId, valeDesde })
        anotarDaRotina(t, ambiente, 'alteracao', 'postos', posto.id, posto, { ...posto, clienteId })
      }
    }),
})
