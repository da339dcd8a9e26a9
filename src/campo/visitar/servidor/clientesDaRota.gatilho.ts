import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ExecucaoVisita } from '../tipos'
import { clientesDoDia } from './clientesDoDia'

/** O telefone sem sinal diz os clientes que conhecia, e quem só cuida de alguns veria as visitas de outros. */
export default gatilho<ExecucaoVisita>({
  colecao: 'visitas_execucoes',
  quando: ({ antes, depois }) =>
    !!depois && !(iguais(antes?.clientesIds, depois.clientesIds) && iguais(antes?.postosIds, depois.postosIds)),
  // Quem acompanha as rotas não tem nada de novo a saber.
  executar: ({ ambiente, id }, { banco }) =>
    banco.semGatilhos().transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/visitas_execucoes/${id}` as const
      const feita = await t.ler(caminho)
      if (!feita?.postosIds) return
      const clientesIds = (await clientesDoDia(t, raiz, [feita]))(feita)
      if (!iguais(clientesIds, feita.clientesIds)) t.atualizar(caminho, { clientesIds })
    }),
})
