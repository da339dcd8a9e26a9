import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import type { JaLancado } from './diferencasDaPessoa'
import type { FolhaComplementar } from './tipos'

/** O que já se fez pelas diferenças de meses pagos, com o que foi cancelado depois. */
export interface Acertos {
  lancamentos: readonly LancamentoDaPrevia[]
  complementares: readonly FolhaComplementar[]
}

export interface Acerto extends JaLancado {
  funcionarioId: string
  em: string
  vale: boolean
  naComplementar: boolean
}

/** Lançado na folha seguinte ou pago numa complementar: para a diferença, dá no mesmo. */
export function acertosPorPessoa({ lancamentos, complementares }: Acertos, competencia: Mes): Map<string, Acerto[]> {
  const lancados = lancamentos
    .filter(({ referencia }) => referencia === competencia)
    .map(({ funcionarioId, natureza, valorCentavos, origem, criadoEm, situacao }) => ({
      funcionarioId,
      natureza,
      valorCentavos,
      origem,
      em: criadoEm,
      vale: situacao === 'ativo',
      naComplementar: false,
    }))
  const pagos = complementares
    .filter(complementar => complementar.competencia === competencia)
    .flatMap(({ linhas, criadaEm, canceladaEm }) =>
      linhas.flatMap(({ funcionarioId, verbas }) =>
        verbas.map(verba => ({ ...verba, funcionarioId, em: criadaEm, vale: !canceladaEm, naComplementar: true })),
      ),
    )
  return agruparPor<Acerto, string>([...lancados, ...pagos], ({ funcionarioId }) => funcionarioId)
}

export const ultimoAcerto = (acertos: readonly Acerto[] = []): string | undefined =>
  acertos
    .flatMap(({ vale, origem, em }) => (vale && origem !== 'avulso' ? em : []))
    .sort()
    .at(-1)
