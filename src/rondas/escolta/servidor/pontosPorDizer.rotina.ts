import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { paraMs } from '@/data/calendario/fuso'
import type { Escolta } from '../tipos'
import { caminhoDaEscolta } from './abrirEscolta'
import { dizerQuePassou, type PontoPorDizer, pontosPorDizer } from './dizerQuePassou'

/** Depois disto, saber por onde ela passou já não serve a quem a espera. */
const AINDA_SERVE_MS = 12 * 3_600_000

/** Os pontos por que uma escolta passou com o correio em baixo. */
export default rotinaPorAmbiente({
  quando: '*/15 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'escoltas_por_dizer' }],
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    for (const { id, escoltaId, pontoId, em } of await banco.buscar<PontoPorDizer>(pontosPorDizer(ambiente))) {
      const escolta = await banco.ler<Escolta>(caminhoDaEscolta(ambiente, escoltaId))
      const serve =
        escolta?.avisarClienteNosPontos &&
        escolta.status !== 'cancelada' &&
        marcada.getTime() - paraMs(em)! < AINDA_SERVE_MS
      if (!serve || (await dizerQuePassou(meios, { ambiente, escolta, pontoId, atrasada: true })))
        await banco.apagar(`${pontosPorDizer(ambiente)}/${id}`)
    }
  },
})
