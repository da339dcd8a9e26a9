/*
 * Fills the example company's implementation roteiro: one config document marks all the steps as
 * done except the last ones, with who did each and when.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { ROTEIRO_DE_IMPLANTACAO } from './conteudo/roteiro'
import { DOCUMENTO_DO_ROTEIRO } from './tipos'

/** A empresa de exemplo já trabalha aqui há meses: só falta o fim da implantação. */
const POR_FAZER = 2

export const parte: ParteDaDemonstracao = {
  gerar(hoje: Dia) {
    // With 20 steps, the first 18 are done. They are dated three days apart from 200 days before
    // `hoje`: step 0 at -200, step 1 at -197, step 10 at -170.
    const feitas = ROTEIRO_DE_IMPLANTACAO.flatMap(fase => fase.etapas).slice(0, -POR_FAZER)
    return [
      documento('config', {
        id: DOCUMENTO_DO_ROTEIRO,
        feitas: Object.fromEntries(
          feitas.map(({ id }, i) => [
            id,
            { porNome: QUEM_ENTRA.admin.nome, em: `${somarDias(hoje, 3 * i - 200)}T13:00:00.000Z` },
          ]),
        ),
      }),
    ]
  },
}
