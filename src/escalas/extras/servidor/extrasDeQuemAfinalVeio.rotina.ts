import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { MAIOR_DEMORA_MS } from '@/data/offline/horaDoAparelho'
import type { Extra } from '../../tipos'
import { canceladoPorNaoVir } from '../extraDoTurno'
import { acertarExtra } from './acertarExtra'

/** Quem tinha uma ausência, e bateu o ponto: um aparelho sem sinal só o diz dias depois, e a batida não muda o turno. */
export default rotinaPorAmbiente({
  quando: '25 * * * *',
  async executar({ ambiente, marcada }, { banco }) {
    const daSemana = await banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), {
      filtros: [
        ['status', 'in', ['cancelado', 'enviado']],
        ['data', '>=', diaNoFuso(+marcada - MAIOR_DEMORA_MS)],
        ['data', '<=', diaNoFuso(marcada)],
      ],
    })
    // O que já se pagou deixa de mandar conferir com o financeiro.
    const aRever = daSemana.filter(extra => canceladoPorNaoVir(extra) || extra.alertaDepoisDoEnvio)
    for (const { id } of aRever) await acertarExtra(banco, ambiente, id, marcada)
  },
})
