import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { JaLancado } from './diferencasDaPessoa'
import type { FolhaComplementar, LinhaDaComplementar } from './tipos'

/** O que já se fez pelas diferenças de meses pagos, com o que foi cancelado depois. */
export interface Acertos {
  lancamentos: readonly LancamentoDaPrevia[]
  complementares: readonly FolhaComplementar[]
}

export interface Acerto extends JaLancado {
  funcionarioId: string
  em: string
  vale: boolean
  /** A da complementar em que se pagou; sem ela, lançou-se numa folha. */
  naComplementar?: LinhaDaComplementar
  naFolhaDe?: Mes
}

/** Lançado na folha seguinte ou pago numa complementar: para a diferença, dá no mesmo. */
export function acertosPorPessoa({ lancamentos, complementares }: Acertos, competencia: Mes): Map<string, Acerto[]> {
  const lancados = lancamentos
    .filter(({ referencia }) => referencia === competencia)
    .map(({ funcionarioId, natureza, valorCentavos, origem, criadoEm, situacao, competencia: naFolhaDe }) => ({
      funcionarioId,
      naFolhaDe,
      natureza,
      valorCentavos,
      origem,
      em: criadoEm,
      vale: situacao === 'ativo',
    }))
  const pagos = complementares
    .filter(complementar => complementar.competencia === competencia)
    .flatMap(({ linhas, criadaEm, canceladaEm }) =>
      linhas.flatMap(linha =>
        linha.verbas.map(verba => ({
          ...verba,
          funcionarioId: linha.funcionarioId,
          em: criadaEm,
          vale: !canceladaEm,
          naComplementar: linha,
        })),
      ),
    )
  return agruparPor<Acerto, string>([...lancados, ...pagos], ({ funcionarioId }) => funcionarioId)
}

export const ultimoAcerto = (acertos: readonly Acerto[] = []): string | undefined =>
  acertos
    .flatMap(({ vale, origem, em }) => (vale && origem !== 'avulso' ? em : []))
    .sort()
    .at(-1)
