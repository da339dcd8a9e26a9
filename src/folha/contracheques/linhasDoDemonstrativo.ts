/*
 * Turns a payroll result into the earnings and deductions lines of the payslip. Each amount passes
 * through small builders that pair it with a label and a reference, and lines without value are
 * dropped at the end. The salary line is the exception: it is worked out from the total of
 * earnings and stays even at zero. Amounts are in centavos throughout.
 */
import { chavesDe } from '@/data/empresa/chavesDe'
import { somaDe } from '@/data/empresa/somaDe'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { percentuaisEmTexto } from '../adicionais/horaExtra'
import type { GanhoDaConta } from '../calculo/ganhosDaConta'
import { itensDosLancamentos, outrosAdiantamentos, referenciaDoItem, somaDosItens } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import { type LadoDaVerba, VERBAS_DA_FOLHA, type VerbaDaFolha, verbaDoDescontoRecorrente } from '../verbas'

export interface LinhaDoDemonstrativo {
  descricao: string
  referencia: string
  centavos: number
  verba?: VerbaDaFolha
  /** O da rubrica da empresa com que o lançamento foi feito. */
  codigo?: string
  contaComoSalario?: true
}

/** Sem o texto, a referência sai das horas do próprio resultado; com ele vazio, sai em branco. */
export interface HorasDoDemonstrativo {
  horasNoturnas?: string
  horasExtras?: string
  horasExtrasComuns?: string
  horasExtrasDomFer?: string
}

interface Opcoes extends HorasDoDemonstrativo {
  separarHoraExtra?: boolean
}

/**
 * NaN, infinite and negative amounts become zero, which comValor then removes from the paper.
 */
const presente = (centavos: number): number => (Number.isFinite(centavos) && centavos > 0 ? centavos : 0)

/**
 * An omitted reference is blank and an omitted description is the verba's label, so callers pass
 * just what differs.
 */
const linha = (
  verba: VerbaDaFolha,
  centavos: number,
  referencia = '',
  descricao = VERBAS_DA_FOLHA[verba].rotulo,
): LinhaDoDemonstrativo => ({ descricao, referencia, centavos: presente(centavos), verba })

const comValor = (linhas: LinhaDoDemonstrativo[]) => linhas.filter(({ centavos }) => centavos > 0)

const emPorcento = (pct: number): string => `${quantidadeEmTexto(pct)}%`

function emHorasEMinutos(minutos: number): string {
  // Rounds before splitting, so the minutes never show as 60: 125.6 becomes 126 and reads 2:06 h.
  // Zero gives an empty text.
  const inteiros = Math.round(presente(minutos))
  return inteiros ? `${Math.floor(inteiros / 60)}:${String(inteiros % 60).padStart(2, '0')} h` : ''
}

function horasExtras(r: ResultadoDaFolha, opcoes: Opcoes): LinhaDoDemonstrativo[] {
  // Capped at the overtime total so that the common part cannot go negative: 300.00 in all with
  // 120.00 on Sundays and holidays splits into 180.00 and 120.00.
  const domFer = Math.min(presente(r.horaExtra), presente(r.horaExtraDomFer))
  // Without a request to split, or with nothing on Sundays and holidays, all overtime stays in one
  // line.
  if (!opcoes.separarHoraExtra || !domFer)
    return [linha('horaExtra', r.horaExtra, opcoes.horasExtras ?? emHorasEMinutos(r.minutosHoraExtra))]
  const parte = (verba: VerbaDaFolha, centavos: number, horas: string | undefined, pcts: number | number[]) =>
    linha(verba, centavos, horas, `${VERBAS_DA_FOLHA[verba].rotulo} (${percentuaisEmTexto(pcts)})`)
  return [
    parte('horaExtra', r.horaExtra - domFer, opcoes.horasExtrasComuns, r.horaExtraPercentuais.comum),
    parte('horaExtraDomFer', domFer, opcoes.horasExtrasDomFer, r.horaExtraPercentuais.domFer),
  ]
}

/** Na ordem em que se leem no contracheque, abaixo do salário. */
const ALEM_DO_SALARIO: Record<
  Exclude<GanhoDaConta, 'salarioBase'>,
  (r: ResultadoDaFolha, opcoes: Opcoes) => LinhaDoDemonstrativo | LinhaDoDemonstrativo[]
> = {
  // The order of these entries is the order on the paper. The same keys tell salario what to
  // subtract, so an earning added here also leaves the salary's remainder.
  periculosidade: r => linha('periculosidade', r.periculosidade),
  insalubridade: r => linha('insalubridade', r.insalubridade, emPorcento(r.percentuais.insalubridade)),
  // An empty text is kept as a blank reference; the hours in the result are used just when no text
  // was given.
  adicionalNoturno: ({ adicionalNoturno, horasNoturnasDePagamento: horas }, { horasNoturnas }) =>
    linha('adicionalNoturno', adicionalNoturno, horasNoturnas ?? (horas > 0 ? `${quantidadeEmTexto(horas)} h` : '')),
  horaExtra: horasExtras,
  dsrHoraExtra: r => linha('dsr', r.dsrHoraExtra),
  diferencaDeFerias: ({ diferencaDeFerias, ferias }) =>
    linha('diferencaDeFerias', diferencaDeFerias, ferias?.dias ? `${ferias.dias} dias, com 1/3` : 'com 1/3'),
}

/** O centavo que o arredondamento deixou fica no salário, para que as linhas deem o total. */
function salario(r: ResultadoDaFolha): LinhaDoDemonstrativo {
  // Entries with a liquido effect are not subtracted from the earnings total when the salary is
  // worked out.
  const lancados = somaDosItens(r, ({ lado, efeito }) => lado === 'provento' && efeito !== 'liquido')
  const resto = r.proventos - lancados - somaDe(chavesDe(ALEM_DO_SALARIO), campo => presente(r[campo]))
  // Earnings of 2,500.01 less 200.00 of entries and 300.00 of extras leave 2,000.01; against a
  // salary of 2,000.00 that is one centavo, so the line takes 2,000.01. A larger gap is not
  // rounding, and the calculated salary is printed as it is.
  return linha('salarioBase', Math.abs(resto - r.salarioBase) <= 1 ? resto : r.salarioBase, `${r.avosPagos}/30 avos`)
}

/**
 * These amounts skip presente, so zero or negative entries leave just through comValor. The
 * optional keys are added when they have a value, instead of being present as undefined.
 */
const lancamentos = (r: ResultadoDaFolha, lado: LadoDaVerba): LinhaDoDemonstrativo[] =>
  itensDosLancamentos(r)
    .filter(item => item.lado === lado)
    .map(item => ({
      descricao: item.rotulo,
      referencia: referenciaDoItem(item),
      centavos: item.centavos,
      verba: NATUREZAS_DO_LANCAMENTO[item.natureza].verba,
      ...(item.rubrica?.codRubr && { codigo: item.rubrica.codRubr }),
      ...(item.contaComoSalario && { contaComoSalario: item.contaComoSalario }),
    }))

/**
 * flatMap is needed because overtime may give one line or two. The family allowance's reference is
 * the part of its explanation before the dash, or all of it if there is no dash.
 */
const proventos = (r: ResultadoDaFolha, opcoes: Opcoes): LinhaDoDemonstrativo[] => [
  ...Object.values(ALEM_DO_SALARIO).flatMap(linhas => linhas(r, opcoes)),
  ...lancamentos(r, 'provento'),
  linha('salarioFamilia', r.salarioFamilia, r.salarioFamiliaExplicacao.split('—')[0]!.trim()),
]

/**
 * Lists each possible deduction, zeros included, in printing order; comValor does the filtering,
 * so no condition is needed here.
 */
const descontos = (r: ResultadoDaFolha): LinhaDoDemonstrativo[] => [
  linha('inss', r.inss),
  linha('irrf', r.irrf),
  linha('descontoVT', r.descontoVT, `${r.vtDiasPagos} dias`),
  linha('descontoVR', r.descontoVR, `${r.diasComBeneficio} dias`),
  linha('descontoFaltas', r.descontoFaltas),
  ...lancamentos(r, 'desconto'),
  ...r.descontosRecorrentes.map(desconto =>
    linha(verbaDoDescontoRecorrente(desconto), desconto.valorCentavos, desconto.referencia, desconto.descricao),
  ),
  linha('adiantamentoQuinzenal', r.adiantamentoQuinzenal, emPorcento(r.percentuais.adiantamentoQuinzenal)),
  linha('descontoDoMesAnterior', r.descontoDoMesAnterior, 'não coube'),
  linha('adiantamentos', outrosAdiantamentos(r)),
]

/** Tudo vem do resultado, até os percentuais: o que se mudar na ficha depois não reescreve um mês pago. */
export const linhasDoDemonstrativo = (r: ResultadoDaFolha, opcoes: Opcoes = {}) => ({
  proventos: [salario(r), ...comValor(proventos(r, opcoes))],
  descontos: comValor(descontos(r)),
})
