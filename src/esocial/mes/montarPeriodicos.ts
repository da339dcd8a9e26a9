/*
 * Builds the periodic eSocial events as XML: remuneration, payments, complement, reopening and
 * closing. The exported builders share one path: they hand a root name, their input and a body
 * callback to montar, which checks the context, adds the period block and lets the body run inside
 * montarComPendencias. Problems with the CPF or the matrícula go into a ColetorDePendencias before
 * that, and the same collector travels on to the context check, so they come out together. Money
 * enters in cents and is turned into field text when its tag is written.
 */
import { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { cpfValido } from '@/data/texto/documento'
import { dataDoCampo, simOuNao, valorDoCampo } from '../montagem/campos'
import { type ContextoDaMontagem, conferirContextoDaMontagem, escreverEvento } from '../montagem/contexto'
import { localDaCorrecao } from '../montagem/local'
import { montarComPendencias } from '../montagem/resultado'
import { MATRICULA, textoDoCampoDoEvento } from '../montagem/textoDoCampo'
import { type FilhosXml, elementoXml as no } from '../montagem/xml'
import { ehAnual } from './periodo'

interface DoPeriodo {
  perApur: string
}

/**
 * Common route for the events. For the period, "2026-05" gives indApuracao 1 and the
 * four-character "2026" gives 2, while evtPgtos gets perApur without the indicator. A caller with
 * earlier findings must pass its own collector, since the default one starts empty.
 */
function montar(
  raiz: string,
  { perApur }: DoPeriodo,
  contexto: ContextoDaMontagem,
  corpo: () => FilhosXml,
  coletor = new ColetorDePendencias(),
) {
  // The kind is used twice, in the context check and in the written event, so a new closing root
  // has to be added here to be treated as one.
  const especie = raiz === 'evtFechaEvPer' || raiz === 'evtReabreEvPer' ? 'fechamento' : 'folha'
  conferirContextoDaMontagem(contexto, coletor, especie)
  // O pagamento é sempre mensal, e o leiaute recusa o indicativo nele.
  const periodo = [raiz === 'evtPgtos' ? null : no('indApuracao', ehAnual(perApur) ? 2 : 1), no('perApur', perApur)]
  // The body is a callback so that it is built inside montarComPendencias, after the checks have
  // been recorded, and not while the arguments are being prepared.
  return montarComPendencias(coletor, () => escreverEvento(contexto, { raiz, especie, periodo }, corpo()))
}

const valor = (nome: string, centavos: number) => no(nome, valorDoCampo(centavos, nome))

/**
 * Does not throw on a bad CPF: it records a blocking pendency and returns the collector, so that
 * the builder can go on gathering others.
 */
function conferirCpf(cpf: string, funcionarioId?: string): ColetorDePendencias {
  const coletor = new ColetorDePendencias({ funcionarioId })
  if (!cpfValido(cpf))
    coletor.impede('trabalhador.cpf', 'O CPF da ficha não é válido.', localDaCorrecao.ficha(funcionarioId, 'cpf'))
  return coletor
}

export interface ItemDaRemuneracao {
  codRubr: string
  ideTabRubr: string
  vrRubrCentavos: number
}

export interface EntradaDaRemuneracao extends DoPeriodo {
  funcionarioId: string
  cpf: string
  matricula: string
  codCateg: string
  cnpj: string
  codLotacao: string
  /** No Simples, com a contribuição substituída só em parte. */
  concomitante: boolean
  /**
   * Each entry becomes its own dmDev, and they share the category, CNPJ and lotação of the event.
   */
  demonstrativos: { ideDmDev: string; itens: ItemDaRemuneracao[] }[]
}

/**
 * Repeated rubrics are not merged here, so the caller must bring each one already summed within
 * its demonstrativo.
 */
const itemEmXml = ({ codRubr, ideTabRubr, vrRubrCentavos }: ItemDaRemuneracao) =>
  no('itensRemun', [
    no('codRubr', codRubr),
    no('ideTabRubr', ideTabRubr),
    valor('vrRubr', vrRubrCentavos),
    no('indApurIR', 0),
  ])

export function montarS1200(entrada: EntradaDaRemuneracao, contexto: ContextoDaMontagem) {
  const { funcionarioId, cpf, codCateg, cnpj, codLotacao, concomitante, demonstrativos } = entrada
  const coletor = conferirCpf(cpf, funcionarioId)
  const naFicha = localDaCorrecao.ficha(funcionarioId, 'matricula')
  // Checked once, outside the body, because the resulting text is repeated in each demonstrativo.
  // The override of onde sends the user to the field in this person's ficha.
  const matricula = textoDoCampoDoEvento(coletor, entrada.matricula, { ...MATRICULA, onde: naFicha })
  const remuneracao = (itens: ItemDaRemuneracao[]) =>
    no('remunPerApur', [
      no('matricula', matricula),
      no('indSimples', concomitante ? 3 : null),
      ...itens.map(itemEmXml),
      no('infoAgNocivo', [no('grauExp', 1)]),
    ])
  const corpo = () => [
    no('ideTrabalhador', [no('cpfTrab', cpf)]),
    ...demonstrativos.map(({ ideDmDev, itens }) =>
      no('dmDev', [
        no('ideDmDev', ideDmDev),
        no('codCateg', codCateg),
        no('infoPerApur', [
          no('ideEstabLot', [no('tpInsc', 1), no('nrInsc', cnpj), no('codLotacao', codLotacao), remuneracao(itens)]),
        ]),
      ]),
    ),
  ]
  return montar('evtRemun', entrada, contexto, corpo, coletor)
}

export interface BlocoDoPagamento {
  dtPgto: Dia
  /** "1" paga um S-1200; "2", um S-2299. */
  tpPgto: '1' | '2'
  /**
   * The period in which the amount was earned, which may be earlier than perApur, the month in
   * which it is paid.
   */
  perRef: string
  ideDmDev: string
  vrLiqCentavos: number
}

export interface EntradaDosPagamentos extends DoPeriodo {
  cpf: string
  nome: string
  pagamentos: BlocoDoPagamento[]
  infoIRComplem?: { planSaude: { cnpjOper: string; regANS: string | null; vlrSaudeTitCentavos: number }[] }
}

/**
 * The input carries no funcionarioId, so a CPF pendency raised here is not tied to a ficha by id.
 */
export function montarS1210(entrada: EntradaDosPagamentos, contexto: ContextoDaMontagem) {
  const { cpf, pagamentos, infoIRComplem } = entrada
  const pagamento = ({ dtPgto, tpPgto, perRef, ideDmDev, vrLiqCentavos }: BlocoDoPagamento) =>
    no('infoPgto', [
      no('dtPgto', dataDoCampo(dtPgto, 'dtPgto')),
      no('tpPgto', tpPgto),
      no('perRef', perRef),
      no('ideDmDev', ideDmDev),
      valor('vrLiq', vrLiqCentavos),
    ])
  const planos = () =>
    infoIRComplem?.planSaude.map(plano =>
      no('planSaude', [
        no('cnpjOper', plano.cnpjOper),
        no('regANS', plano.regANS),
        valor('vlrSaudeTit', plano.vlrSaudeTitCentavos),
      ]),
    )
  const corpo = () => [
    no('ideBenef', [no('cpfBenef', cpf), ...pagamentos.map(pagamento), no('infoIRComplem', planos())]),
  ]
  return montar('evtPgtos', entrada, contexto, corpo, conferirCpf(cpf))
}

/**
 * The keys serve both as input field names and as XML tag names; renaming one changes the event
 * that is written.
 */
export const PERCENTUAIS_DO_S1280 = {
  percRedContrib: 'Receita fora da desoneração (% da receita bruta)',
  fatorMes: 'Fator do Anexo IV no mês (%)',
  fator13: 'Fator do Anexo IV no 13º (%)',
}

export type PercentualDoS1280 = keyof typeof PERCENTUAIS_DO_S1280
export type EntradaDoComplemento = DoPeriodo & Partial<Record<PercentualDoS1280, number>>

/** Vazio para a empresa que não deve o S-1280. */
export const percentuaisDevidos = ({ esocial }: Pick<Empresa, 'esocial'>): PercentualDoS1280[] => [
  ...(esocial?.indDesFolha === '1' ? (['percRedContrib'] as const) : []),
  ...(esocial?.classTrib === '03' ? (['fatorMes', 'fator13'] as const) : []),
]

export function montarS1280(entrada: EntradaDoComplemento, contexto: ContextoDaMontagem) {
  // An undefined percentage stays undefined, and 12.5 becomes "12.50".
  const percentual = (campo: PercentualDoS1280) => no(campo, entrada[campo]?.toFixed(2))
  const { percRedContrib, fatorMes } = entrada
  // Zero is a real answer and must not be confused with absence: percRedContrib 0 writes
  // indSubstPatr 1 with "0.00", 30 writes 2 with "30.00", and undefined leaves the block out. The
  // infoAtivConcom block depends on fatorMes alone.
  return montar('evtInfoComplPer', entrada, contexto, () => [
    percRedContrib === undefined
      ? null
      : no('infoSubstPatr', [no('indSubstPatr', percRedContrib ? 2 : 1), percentual('percRedContrib')]),
    fatorMes === undefined ? null : no('infoAtivConcom', [percentual('fatorMes'), percentual('fator13')]),
  ])
}

export const montarS1298 = (entrada: DoPeriodo, contexto: ContextoDaMontagem) =>
  montar('evtReabreEvPer', entrada, contexto, () => [])

export type EntradaDoFechamento = DoPeriodo &
  Record<'evtRemun' | 'evtPgtos' | 'evtInfoComplPer' | 'transDCTFWeb', boolean>

/**
 * The flags are written as yes or no through simOuNao, except transDCTFWeb, which is "S" or null
 * and has no "N" form.
 */
export const montarS1299 = (entrada: EntradaDoFechamento, contexto: ContextoDaMontagem) =>
  montar('evtFechaEvPer', entrada, contexto, () => [
    no('infoFech', [
      no('evtRemun', simOuNao(entrada.evtRemun)),
      no('evtPgtos', simOuNao(entrada.evtPgtos)),
      no('evtComProd', 'N'),
      no('evtContratAvNP', 'N'),
      no('evtInfoComplPer', simOuNao(entrada.evtInfoComplPer)),
      no('transDCTFWeb', entrada.transDCTFWeb ? 'S' : null),
    ]),
  ])
