import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lerExecucaoVisita, lerRotaDeVisita } from '../leitura'
import { semAsTiradas } from '../seguirPosicao'
import type { ExecucaoVisita, RotaDeVisita } from '../tipos'
import { fecharSeAcabou } from './fecharSeAcabou'

/**
 * O que a base tira da rota sai também da que se está fazendo: ficaria por visitar, e ela não se concluía. Um telefone sem sinal
 * ainda o pode trazer de volta, e a que a base reabre pode tê-lo de antes.
 */
export default gatilho<RotaDeVisita | ExecucaoVisita>({
  colecao: ['rotas_visitas', 'visitas_execucoes'],
  quando: ({ antes, depois }) =>
    !!antes && !!depois && !(iguais(antes.postosIds, depois.postosIds) && antes.status === depois.status),
  async executar({ ambiente, colecao, id }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const daRota = () =>
      banco.buscar<ExecucaoVisita>(`${raiz}/visitas_execucoes`, {
        filtros: [
          ['rotaId', '==', id],
          ['status', '==', 'em_andamento'],
        ],
      })
    for (const feita of colecao === 'rotas_visitas' ? await daRota() : [{ id }]) {
      await banco.transacao(async t => {
        const caminho = `${raiz}/visitas_execucoes/${feita.id}`
        const guardada = await t.ler<ExecucaoVisita>(caminho)
        if (guardada?.status !== 'em_andamento') return
        const rota = await t.ler(`${raiz}/rotas_visitas/${guardada.rotaId}`)
        if (!rota) return
        const execucao = lerExecucaoVisita(guardada)
        const visitas = semAsTiradas(execucao, lerRotaDeVisita(rota))
        if (visitas.length < execucao.visitas.length)
          t.atualizar(caminho, { visitas, postosIds: visitas.map(({ postoId }) => postoId) })
      })
      // Acrescentado depois da última visita, ainda só estava na rota.
      await fecharSeAcabou(banco, raiz, feita.id)
    }
  },
})
