import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { Extra } from '../../tipos'
import { canceladoPorNaoVir } from '../extraDoTurno'
import { acertarDiasSemResposta, acertarExtra, DIAS_A_REVER } from './acertarExtra'

/** O que um telefone sem sinal ainda entrega; de antes, a central já o terá resolvido à mão. */
const DIAS_SEM_RESPOSTA = 7

/** Quem tinha uma ausência, e bateu o ponto: um aparelho sem sinal só o diz dias depois, e a batida não muda o turno. */
export default rotinaPorAmbiente({
  quando: '25 * * * *',
  async executar({ ambiente, marcada }, { banco }) {
    const recentes = await banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), {
      filtros: [
        ['status', 'in', ['cancelado', 'enviado']],
        ['data', '>=', somarDias(diaNoFuso(marcada), -DIAS_A_REVER)],
        ['data', '<=', diaNoFuso(marcada)],
      ],
    })
    // O que já se pagou deixa de mandar conferir com o financeiro.
    const aRever = recentes.filter(extra => canceladoPorNaoVir(extra) || extra.alertaDepoisDoEnvio)
    for (const { id } of aRever) await acertarExtra(banco, ambiente, id, marcada)
    const ate = diaNoFuso(marcada)
    await acertarDiasSemResposta(banco, ambiente, { de: somarDias(ate, -DIAS_SEM_RESPOSTA), ate }, marcada)
  },
})
