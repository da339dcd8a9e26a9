/*
 * Carries a change in a maintenance order over to the car, in separate transactions. Finished
 * repairs go into the car's known state, parts later taken out of a finished order are handed to
 * tornarAConstar, and the summary on the vehicle is worked out afresh from its open orders and
 * notices.
 */
import { isDeepStrictEqual } from 'node:util'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { consertosFeitos, normalizarManutencao, resumoNoCarro, servicoFeito } from '../consertar/manutencao'
import { estadoDepoisDosConsertos, lerEstadoConhecido } from '../regras/estadoConhecido'
import type { ManutencaoFrota } from '../tipos'
import { lerVeiculoGuardado } from './carroNaTransacao'
import { tornarAConstar } from './tornarAConstar'

export default gatilho<ManutencaoFrota>({
  colecao: 'frota_manutencoes',
  // Somado de novo, e não mais um ou menos um: repetido, chega ao mesmo.
  async executar({ ambiente, id, antes, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    // Só com a baixa: corrigir depois o valor não apaga o que o carro sofreu entretanto.
    const consertos = antes?.status === 'concluida' ? [] : consertosFeitos([normalizarManutencao(depois, id)])
    if (depois && consertos.length)
      await banco.transacao(async t => {
        const caminho = `${raiz}/frota_estados/${depois.veiculoId}` as const
        const estado = lerEstadoConhecido(await t.ler(caminho), depois.veiculoId)
        if (estado) t.atualizar(caminho, { ...estadoDepoisDosConsertos(estado, consertos) })
      })
    // An order already finished with parts [p, q] and now saved with [p] leaves q in porEngano. A
    // deleted order gives an empty list, so deleting it brings no damage back.
    const daBaixa = antes?.status === 'concluida' && depois ? normalizarManutencao(antes, id).partes : []
    const porEngano = daBaixa.filter(parte => !depois?.partes?.includes(parte))
    if (depois && porEngano.length) await banco.transacao(t => tornarAConstar(t, ambiente, depois, porEngano))
    // An order moved to another car refreshes both cars; otherwise the Set folds the two equal ids
    // into one pass. On creation or deletion the missing side has no id and returns early.
    for (const veiculoId of new Set([antes?.veiculoId, depois?.veiculoId]))
      await banco.transacao(async t => {
        const veiculo = veiculoId ? await lerVeiculoGuardado(t, ambiente, veiculoId) : null
        if (!veiculo) return
        const com = (status: ManutencaoFrota['status']) =>
          t.buscar(`${raiz}/frota_manutencoes`, {
            filtros: [
              ['veiculoId', '==', veiculo.id],
              ['status', '==', status],
            ],
          })
        const [abertas, avisos] = await Promise.all([com('aberta'), com('aviso')])
        const manutencao = resumoNoCarro(abertas, avisos)
        // An order that was already finished, or a car it has just left, records no service again.
        const acabou = antes?.status !== 'concluida' && veiculoId === depois?.veiculoId
        const servico = acabou ? servicoFeito(normalizarManutencao(depois, id), veiculo) : null
        // Nothing is written when the summary is the same and there is no service; spreading a
        // null servico adds no fields.
        if (servico || !isDeepStrictEqual(manutencao, veiculo.manutencao))
          t.atualizar(`${raiz}/veiculos/${veiculo.id}`, { manutencao, ...servico })
      })
  },
})
