/*
 * Turns a person's month into the transport, meal and food vouchers that payroll shows, charges
 * and counts as cost. It first settles how many days each voucher is due, taking out absences,
 * then has the benefit purchase rules price those days, and last applies corrections carried from
 * earlier settlements to the discounts. Payroll thus uses the same rules as the purchase,
 * differing only in how absences weigh. A second function puts the effect of absences into a
 * sentence.
 */
import { fichaMarca, mesDaPessoa, type OpcoesDaCompra } from '@/beneficios/compraDeBeneficio'
import { efeitoDe, type Vale } from '@/beneficios/politica/ausencias'
import { type DiasDoBeneficio, diasDoVale, diasQueTiram } from '@/beneficios/politica/dias'
import { datasDoMes } from '@/beneficios/politica/tratamentoDoDia'
import { avisoDeVaForaDaFicha } from '@/beneficios/politica/vaForaDaFicha'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NATUREZAS_DO_LANCAMENTO } from '../lancamentos/naturezas'
import type { OpcoesDoCalculo } from './opcoesDoCalculo'

/**
 * The planned days are kept beside the paid ones so that the drop caused by absences can be
 * explained later.
 */
export interface ValeDaFolha {
  previstos: number
  pagos: number
  brutoCentavos: number
  descontoCentavos: number
}

export interface BeneficiosDaFolha extends Record<'vt' | 'vr' | 'va', ValeDaFolha> {
  /** A alimentação que a convenção manda dar e a ficha não marca. */
  vaForaDaFichaCentavos: number
  avisos: string[]
}

/**
 * Shared by all the vouchers a person does not have, so it must not be changed in place;
 * corrections build a new object.
 */
const SEM_VALE: ValeDaFolha = { previstos: 0, pagos: 0, brutoCentavos: 0, descontoCentavos: 0 }

type OpcoesDosVales = Pick<
  OpcoesDoCalculo,
  | 'competencia'
  | 'encargos'
  | 'faltas'
  | 'diasDeFalta'
  | 'diasSemTrabalho'
  | 'trabalho'
  | 'descontoDosAcertos'
  | 'lancamentos'
>

/** O que se devolve de um vale só baixa o desconto dele neste mês; o que passa disso, ninguém mais o devolve. */
function avisoDoQueFaltaDevolver({ lancamentos = [] }: OpcoesDosVales, faltaCentavos: number): string[] {
  // An entry of this kind already in the month silences the notice, whatever its amount.
  if (!faltaCentavos || lancamentos.some(({ natureza }) => natureza === 'estornoDescontoAnterior')) return []
  const comoQue = NATUREZAS_DO_LANCAMENTO.estornoDescontoAnterior.rotulo
  return [
    `A devolução é maior do que o desconto do vale neste mês: lance os ${formatarCentavos(faltaCentavos)} que faltam como "${comoQue}".`,
  ]
}

/** Só valem as faltas que a folha desconta: a deste mês tira o que o dia dela dava; a que veio de outro, um dia comum. */
function diasUsados(
  mes: ReturnType<typeof mesDaPessoa>,
  { competencia, faltas = 0, diasDeFalta = [], diasSemTrabalho = [], trabalho }: OpcoesDosVales,
): DiasDoBeneficio {
  const trabalhados = new Set(trabalho?.turnos.map(({ dia }) => dia))
  const semTrabalho = new Map(diasSemTrabalho.map(({ data, status }) => [data, status]))
  // The order decides the status: a charged absence wins over a day without work, which wins over
  // a worked shift. A date with none of these stays neutral.
  const frequencia = datasDoMes(competencia).map(data => ({
    data,
    status: diasDeFalta.includes(data)
      ? 'falta'
      : (semTrabalho.get(data) ?? (trabalhados.has(data) ? 'presente' : 'neutro')),
  }))
  const realizados = mes.contarDias({ modo: 'realizado', frequencia })
  // Na estimativa uma falta pesaria só a sua fração do mês; na folha, é um dia inteiro.
  const dias = realizados.origem === 'escala' ? realizados : mes.contarDias({ modo: 'previsto' })
  // Absences charged now but dated elsewhere. With 3 absences, 2 of them dated in this month, 1
  // remains; a fraction is rounded up to a whole day.
  const deOutroMes = Math.ceil(faltas) - diasDeFalta.filter(dia => dia.startsWith(competencia)).length
  const mantem = efeitoDe(mes.naFalta())
  const sobram = (vale: Vale) => {
    // When the count came from the schedule, both lists are the same and the difference is zero,
    // since the absences of the month are already out. In an estimate, the difference brings in
    // the days the planned count did not remove. Absences from other months are added unless the
    // policy keeps this voucher on absence. So 20 scheduled days with 1 such absence leave 19.
    const aTirar = diasQueTiram(realizados, vale) - diasQueTiram(dias, vale) + (mantem[vale] ? 0 : deOutroMes)
    return Math.max(0, diasDoVale(dias, vale) - aTirar)
  }
  return { ...dias, vt: sobram('vt'), vr: sobram('vr'), va: sobram('va') }
}

/** `func` é a ficha como estava no mês, já com o salário dele. */
export function beneficiosDaFolha(
  func: Funcionario,
  config: ParametrosDoDp,
  lugar: Omit<OpcoesDaCompra, 'competencia'>,
  opcoes: OpcoesDosVales,
  baseLegal: BaseParaCalculo,
): BeneficiosDaFolha {
  const mes = mesDaPessoa(func, config, { ...lugar, competencia: opcoes.competencia }, baseLegal)
  const dias = diasUsados(mes, opcoes)
  const salario = func.salarioCentavos ?? null
  const vt = fichaMarca(func, 'VT') ? mes.transporte(dias, salario, opcoes.encargos.empresaId) : null
  const alimentacao = avisoDeVaForaDaFicha(mes.alimentacao(dias, salario), func)
  const vale = (tipo: 'vr' | 'va', previstos: number): ValeDaFolha => {
    const { vales, brutoCentavos, descontoCentavos } = alimentacao[tipo]
    return { previstos, pagos: vales, brutoCentavos, descontoCentavos }
  }
  const { vrCentavos = 0, vaCentavos = 0, explicacao: dosAcertos = [] } = opcoes.descontoDosAcertos ?? {}
  // A positive correction raises the discount and a negative one lowers it, never below zero.
  const comOAcerto = (doMes: ValeDaFolha, centavos: number): ValeDaFolha =>
    centavos ? { ...doMes, descontoCentavos: Math.max(0, doMes.descontoCentavos + centavos) } : doMes
  const temVa = fichaMarca(func, 'VA')
  const vr = fichaMarca(func, 'VR') ? vale('vr', dias.vrPrevisto) : SEM_VALE
  // Food days fall back to the meal days only when they have no count of their own; a planned zero
  // stays zero.
  const va = temVa ? vale('va', dias.vaPrevisto ?? dias.vrPrevisto) : SEM_VALE
  // Measured per voucher, before the floor of zero hides it: a refund of 5000 against a discount
  // of 3000 leaves 2000 to return. A surplus in one voucher does not use up the discount of the
  // other.
  const faltaDevolver = Math.max(0, -vrCentavos - vr.descontoCentavos) + Math.max(0, -vaCentavos - va.descontoCentavos)
  // These items are reported apart and do not enter the food voucher, which stays empty for
  // someone whose record does not mark it.
  const foraDaFicha = alimentacao.itens.filter(
    ({ tipo, origem, brutoCentavos }) => !temVa && tipo === 'VA' && origem === 'convencao' && brutoCentavos > 0,
  )
  return {
    vt: vt
      ? {
          previstos: dias.vtPrevisto,
          pagos: vt.dias,
          brutoCentavos: vt.carregarCentavos,
          descontoCentavos: vt.descontoCentavos,
        }
      : SEM_VALE,
    vr: comOAcerto(vr, vrCentavos),
    va: comOAcerto(va, vaCentavos),
    vaForaDaFichaCentavos: somaDe(foraDaFicha, ({ brutoCentavos }) => brutoCentavos),
    avisos: [
      ...(vt?.avisos ?? []),
      ...foraDaFicha.map(({ explicacao }) => explicacao),
      ...dosAcertos,
      ...avisoDoQueFaltaDevolver(opcoes, faltaDevolver),
    ],
  }
}

/**
 * Returns null when there are no absences or neither voucher was planned. The food voucher is not
 * mentioned. With 22 days planned and 20 paid, the sentence says it fell from 22 to 20; if nothing
 * fell, it says the voucher continues and the closing remark is left out.
 */
export function textoDosBeneficiosComFaltas(pessoa: { faltas: number; beneficios: BeneficiosDaFolha }): string | null {
  const { vt, vr } = pessoa.beneficios
  const vales = [
    { nome: 'vale-transporte', ...vt },
    { nome: 'vale-refeição', ...vr },
  ].filter(({ previstos }) => previstos > 0)
  if (!(pessoa.faltas > 0) || !vales.length) return null
  const frases = vales.map(({ nome, pagos, previstos, brutoCentavos }) =>
    pagos < previstos
      ? `o ${nome} caiu de ${previstos} para ${pluralizar(pagos, 'dia', 'dias')} (${formatarCentavos(brutoCentavos)})`
      : `o ${nome} continua em ${pluralizar(previstos, 'dia', 'dias')} (${formatarCentavos(brutoCentavos)})`,
  )
  const perdeu = vales.some(({ pagos, previstos }) => pagos < previstos)
  return `Com ${pluralizar(pessoa.faltas, 'falta', 'faltas')}, ${frases.join('; ')}.${perdeu ? ' Benefício do dia não trabalhado não é cobrado nem pago.' : ''}`
}
