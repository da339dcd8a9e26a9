/*
 * Lists what is still pending before a financial month is closed. Titles are first narrowed to the
 * month, then counted by problem, and each problem found becomes one notice with its weight and
 * what to do about it. The outcome is only a report: nothing here stops the closing. The same
 * notices come out as full records and as plain texts, next to the counts.
 */
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { NADA_POR_ACERTAR, type NoitesPorAcertar } from '@/eventos/livros/noitesPorAcertar'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { faltaEmitir } from '@/faturamento/fatura/situacaoDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { contaComExtrato } from '../conciliacao/extratos/frescorDoExtrato'
import type { ContaFinanceira } from '../contas/tipos'
import { categoriaDaLinha, mesDaData } from '../plano/classificacao'

export interface AvisoDoFechamento {
  /** É impeditivo o que muda os números entregues. */
  gravidade: 'impeditivo' | 'atencao'
  texto: string
  acao: string
}

export interface ChecklistDoFechamento {
  /**
   * Texts taken from avisos, in the same order.
   */
  pendencias: string[]
  /** As mesmas pendências, com o peso e o que fazer. */
  avisos: AvisoDoFechamento[]
  resumo: Record<'lancamentos' | 'faturas' | 'semCategoria' | 'faturasPrevistas' | 'pagosSemConciliacao', number>
}

interface MesAFechar {
  mes: Mes
  despesas: readonly Despesa[]
  faturas: readonly Fatura[]
  contas?: readonly ContaFinanceira[]
  contratos?: readonly object[]
  /** Vazio quando o faturamento nunca fechou; ausente, não se confere. */
  faturamentoFechadoAte?: Mes
  /** Nulo: não se conseguiram ler. */
  noites?: NoitesPorAcertar | null
}

/**
 * A title belongs to the month of its competence, not of its due date or payment, and cancelled
 * ones are left out. An expense dated 2026-10-20 and paid in November therefore counts in October.
 */
export const titulosDoMes = ({ mes, despesas, faturas }: MesAFechar) => ({
  despesas: despesas.filter(uma => uma.status !== 'Cancelada' && mesDaData(uma.dataCompetencia) === mes),
  faturas: faturas.filter(uma => !faturaCancelada(uma) && competenciaDaFatura(uma) === mes),
})

/**
 * Returns false when the statement reaches the end of the month, which makes aviso produce
 * nothing.
 */
function faltaDeExtrato({ apelido, conciliadoAte }: ContaFinanceira, mes: Mes): string | false {
  const conta = apelido || 'Conta'
  // Cuts a possible time off, leaving a day that compares as text: for October, '2026-10-20' is
  // before '2026-10-31' and gives a notice, while '2026-10-31' does not.
  const ate = conciliadoAte?.slice(0, 10)
  if (!ate) return `${conta}: nenhum extrato importado — o mês vai fechar sem nunca ter sido conferido com o banco.`
  return (
    ate < ultimoDiaDoMes(mes) &&
    `${conta}: o extrato só cobre até ${diaBr(ate)} — falta o resto do mês para bater com o banco.`
  )
}

/** Os exemplos cabem numa frase. */
const algumas = (nomes: readonly string[]): string => {
  // Five names give the first three and "e mais 2"; with three or fewer the rest is zero or
  // negative and no tail is added.
  const resto = nomes.length - 3
  return `${nomes.slice(0, 3).join('; ')}${resto > 0 ? `; e mais ${resto}` : ''}`
}

/**
 * Each group with entries gives one notice however many nights it holds. All are 'impeditivo',
 * since each can change the month's figures.
 */
const avisosDasNoites = ({ abertas, semFatura, semDiaria }: NoitesPorAcertar): AvisoDoFechamento[] => [
  ...aviso(
    'impeditivo',
    abertas.length > 0 &&
      `${pluralizar(abertas.length, 'noite', 'noites')} de evento por encerrar: ${algumas(abertas)}.`,
    'Encerre-as ou cancele-as, em Eventos.',
  ),
  ...aviso(
    'impeditivo',
    semFatura.length > 0 &&
      `${pluralizar(semFatura.length, 'noite', 'noites')} de evento sem fatura: ${algumas(semFatura)}.`,
    'Emita-as no Financeiro dos Eventos: depois de fechar, contam no mês seguinte.',
  ),
  ...aviso(
    'impeditivo',
    semDiaria.length > 0 &&
      `${pluralizar(semDiaria.length, 'diária', 'diárias')} de evento a zero: ${algumas(semDiaria)}.`,
    'Corrija-as no Financeiro dos Eventos.',
  ),
]

/**
 * Returns a list of one or none, so callers can spread it without testing. The conditions above
 * and below hand over false when the count is zero.
 */
const aviso = (gravidade: AvisoDoFechamento['gravidade'], texto: string | false, acao: string) =>
  texto ? [{ gravidade, texto, acao }] : []

export function checklistDoFechamento(entrada: MesAFechar): ChecklistDoFechamento {
  // The defaults apply only to absent values. An absent noites therefore passes as nothing to
  // settle, while null survives and becomes the notice that the nights could not be checked.
  const { mes, contas = [], contratos = [], faturamentoFechadoAte, noites = NADA_POR_ACERTAR } = entrada
  // Um condomínio ou uma escola não fatura a ninguém.
  const temOQueFaturar = contratos.length + entrada.faturas.length > 0
  const { despesas, faturas } = titulosDoMes(entrada)
  // Counts expenses, not parts of a split.
  const semCategoria = despesas.filter(despesa => !categoriaDaLinha(despesa)).length
  // Fechado o mês, a que o cliente pagou antes de emitida já não sairia.
  const faturasPrevistas = faturas.filter(faltaEmitir).length
  // A payment settled by reconciliation or by the bank's return already has outside proof; what
  // remains was marked as paid by hand.
  const pagosSemConciliacao = despesas.filter(
    ({ status, conciliacao, pagaPeloRetorno }) => status === 'Pago' && !conciliacao && !pagaPeloRetorno,
  ).length
  // The order here is the order shown. The billing notice needs something to bill, a known
  // faturamentoFechadoAte and a month beyond it; an empty value is checked, an undefined one is
  // not. Accounts come last, and only those that contaComExtrato accepts.
  const avisos = [
    ...aviso(
      'impeditivo',
      semCategoria > 0 &&
        `${semCategoria} lançamento(s) sem categoria — vão fechar como "sem categoria" na DRE para sempre.`,
      'Classifique-os no Contas a Pagar.',
    ),
    ...aviso(
      'impeditivo',
      faturasPrevistas > 0 &&
        `${faturasPrevistas} fatura(s) ainda PREVISTAS — se o serviço aconteceu, emita antes de fechar; senão, cancele.`,
      'Emita ou cancele, no Faturamento.',
    ),
    ...aviso(
      'atencao',
      pagosSemConciliacao > 0 && `${pagosSemConciliacao} pagamento(s) baixados à mão, sem confirmação do extrato.`,
      'Confirme-os na Conciliação.',
    ),
    ...aviso(
      'impeditivo',
      temOQueFaturar &&
        faturamentoFechadoAte !== undefined &&
        !competenciaFechada(mes, faturamentoFechadoAte) &&
        'O FATURAMENTO deste mês ainda não foi fechado (Faturamento → Fechamento do mês) — fechar o financeiro antes congela uma receita que ainda pode mudar.',
      'Feche antes o faturamento.',
    ),
    ...(noites
      ? avisosDasNoites(noites)
      : aviso('atencao', 'Não consegui conferir as noites dos eventos.', 'Abra a tela de novo antes de fechar.')),
    ...contas
      .filter(contaComExtrato)
      .flatMap(conta => aviso('atencao', faltaDeExtrato(conta, mes), 'Importe o extrato, na Conciliação.')),
  ]
  return {
    avisos,
    pendencias: avisos.map(({ texto }) => texto),
    resumo: {
      lancamentos: despesas.length,
      faturas: faturas.length,
      semCategoria,
      faturasPrevistas,
      pagosSemConciliacao,
    },
  }
}
