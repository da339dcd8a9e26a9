import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import type { CabecalhoDaFolha } from '../folhaFechada'
import type { LancamentoDaPrevia } from '../lancamentos/tipos'
import { travaDoMes } from '../lancamentos/travaDoMes'
import { type Rescisao, rescisaoAcertada, rescisaoSemEfeito } from '../rescisao/rescisaoConfirmada'
import { lancamentosNoTermo } from '../rescisao/verbasDoMes'
import { devolveImposto } from './devolucaoDoImposto'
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
  /** O nome da rubrica, ou da verba, e o motivo. */
  textos?: (string | null | undefined)[]
  /** A da complementar em que se pagou; sem ela, lançou-se numa folha. */
  naComplementar?: LinhaDaComplementar
  complementar?: Pick<FolhaComplementar, 'numero' | 'pagamentoEm'> & { pessoas: number }
  naFolhaDe?: Mes
  /** Da folha em que se lançou. */
  empresaId?: string
}

/**
 * Lançado na folha seguinte ou pago numa complementar: para a diferença, dá no mesmo. Só com os termos `confirmados` se sabe o que
 * se paga no acerto da saída.
 */
export function acertosPorPessoa(
  { lancamentos, complementares }: Acertos,
  competencia: Mes,
  confirmados: readonly Rescisao[] = [],
): Map<string, Acerto[]> {
  const termoDe = new Map(
    confirmados
      .filter(rescisao => !rescisaoSemEfeito(rescisao))
      .flatMap(rescisao => lancamentosNoTermo(rescisao).map(id => [id, rescisao] as const)),
  )
  const lancados = lancamentos
    .filter(({ referencia }) => referencia === competencia)
    .map(
      ({
        id,
        funcionarioId,
        natureza,
        valorCentavos,
        origem,
        criadoEm,
        situacao,
        competencia: naFolhaDe,
        empresaId,
        rubrica,
        descricao,
      }) => {
        const noTermo = termoDe.get(id)
        return {
          funcionarioId,
          naFolhaDe,
          empresaId,
          natureza,
          valorCentavos,
          origem,
          em: criadoEm,
          textos: [rubrica?.nome, descricao],
          // O que levou um acerto já feito pagou-se com ele, ainda que antes se tivesse cancelado.
          vale: situacao === 'ativo' || (!!noTermo && rescisaoAcertada(noTermo)),
          noTermo,
        }
      },
    )
  const pagos = complementares
    .filter(complementar => complementar.competencia === competencia)
    .flatMap(({ linhas, criadaEm, canceladaEm, numero, pagamentoEm }) =>
      linhas.flatMap(linha =>
        linha.verbas.map(verba => ({
          ...verba,
          funcionarioId: linha.funcionarioId,
          em: criadaEm,
          textos: [verba.rotulo, verba.motivo],
          vale: !canceladaEm,
          naComplementar: linha,
          complementar: { numero, pagamentoEm, pessoas: linhas.length },
        })),
      ),
    )
  return agruparPor<Acerto, string>([...lancados, ...pagos], ({ funcionarioId }) => funcionarioId)
}

/** O imposto que o DP devolveu à mão e disse só de outro mês: pode ter levado também o deste. */
export function devolvidoNoutroMes(lancamentos: readonly LancamentoDaPrevia[], competencia: Mes): Map<string, number> {
  const aMao = lancamentos.filter(
    lancamento =>
      devolveImposto(lancamento) &&
      lancamento.situacao === 'ativo' &&
      lancamento.origem === 'avulso' &&
      lancamento.referencia !== competencia,
  )
  const porPessoa = agruparPor(aMao, ({ funcionarioId }) => funcionarioId)
  return new Map([...porPessoa].map(([id, dela]) => [id, somaDe(dela, ({ valorCentavos }) => valorCentavos)]))
}

/** O que se cancela para o acerto deixar de valer; nada, depois de o dinheiro sair, ou se levava também o de outras pessoas. */
export function comoSeCancela(
  { funcionarioId, naFolhaDe, empresaId = '', complementar, noTermo }: Acerto,
  fechadas: readonly CabecalhoDaFolha[],
  hoje: Dia,
): string | undefined {
  if (complementar) {
    const { numero, pagamentoEm, pessoas } = complementar
    return pagamentoEm > hoje && pessoas === 1 ? `a complementar nº ${numero}` : undefined
  }
  if (noTermo && rescisaoAcertada(noTermo)) return undefined
  if (!naFolhaDe || travaDoMes(fechadas)(naFolhaDe, empresaId, funcionarioId)) return undefined
  return `o lançamento na folha de ${mesBr(naFolhaDe)}`
}

export const ondeSeAcertou = ({ naFolhaDe }: Pick<Acerto, 'naFolhaDe'>): string =>
  naFolhaDe ? `na folha de ${mesBr(naFolhaDe)}` : 'numa complementar'

/** O termo que ainda paga uma diferença cancelada: enquanto não se refaz sem ela, pagá-la à parte era pagá-la duas vezes. */
export const termoPorRefazer = (acertos: readonly Acerto[] = []): Rescisao | undefined =>
  acertos.find(({ vale, noTermo }) => !vale && noTermo)?.noTermo

export const AINDA_NO_ACERTO =
  'O acerto da saída ainda leva uma diferença que se cancelou: só depois de ele se refazer sem ela se paga à parte.'

export const ultimoAcerto = (acertos: readonly Acerto[] = []): string | undefined =>
  acertos
    .flatMap(({ vale, origem, em }) => (vale && origem !== 'avulso' ? em : []))
    .sort()
    .at(-1)
