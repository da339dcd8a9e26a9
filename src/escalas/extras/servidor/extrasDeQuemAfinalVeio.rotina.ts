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
    const cancelados = await banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), {
      filtros: [
        ['status', '==', 'cancelado'],
        ['data', '>=', diaNoFuso(+marcada - MAIOR_DEMORA_MS)],
        ['data', '<=', diaNoFuso(marcada)],
      ],
    })
    for (const { id } of cancelados.filter(canceladoPorNaoVir)) await acertarExtra(banco, ambiente, id, marcada)
  },
})
