/*
 * Finds the day by which the government expects to hear of a fact, and the rule behind it.
 * prazoDoFato turns away events without such a deadline, settles the fact's date and builds
 * linhaDe, a lookup limited to confirmed rows in force on that date. Leaves go to
 * prazoDoAfastamento, whose row holds a list of cases; other codes get a key from escolherRegra
 * and a row holding a single rule. Both paths end in contar, which joins the computed day to the
 * row's citation. Missing data does not throw: sem returns an empty deadline with the reason.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { fonteDaBase } from '@/data/base/fonte'
import { citacaoDaLinha, type LinhaDeCalculo, linhaConfirmada, vigenteNoDia } from '@/data/base/linhas'
import { type Dia, ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { casoDoAfastamento } from './casoDoAfastamento'
import { diaDoPrazo, type Partida, type Regra } from './diaDoPrazo'
import type { FatoParaPrazo } from './fatoDeUmEvento'

/**
 * These keys tie the code to rows of the Base; when the chosen one has no confirmed row in force,
 * the result is FORA_DA_BASE.
 */
export const CHAVES_DOS_PRAZOS = {
  admissao: 'agenda.esocial.admissao.entrega',
  admissaoTransferencia: 'agenda.esocial.admissao_transferencia.entrega',
  desligamento: 'agenda.esocial.desligamento.entrega',
  desligamentoTransferencia: 'agenda.esocial.desligamento_transferencia.entrega',
  alteracaoCadastral: 'agenda.esocial.alteracao_cadastral.entrega',
  alteracaoContratual: 'agenda.esocial.alteracao_contratual.entrega',
  prorrogacaoContrato: 'agenda.esocial.prorrogacao_contrato.entrega',
  reintegracao: 'agenda.esocial.reintegracao.entrega',
  afastamento: 'agenda.esocial.afastamento.entrega',
} as const

const DIA_15 = 'até o dia 15 do mês seguinte'

/**
 * Fixed wording, not derived from the rules: if a row changes its number of days, the computed
 * date follows but these texts do not. The keys also form CasoDoPrazo, so a new leave case needs
 * its afastamento_ entry here to compile.
 */
const TEXTOS_DOS_CASOS = {
  admissao: 'Admissão: até a véspera do primeiro dia de trabalho',
  admissao_transferencia: `Admissão por transferência: ${DIA_15}`,
  desligamento: 'Desligamento: até 10 dias depois',
  desligamento_transferencia: `Desligamento por transferência ou mudança de CPF: ${DIA_15}`,
  alteracao_cadastral: `Mudança de dados pessoais: ${DIA_15}`,
  prorrogacao_contrato: 'Prorrogação do contrato: até o dia útil seguinte',
  alteracao_contratual: `Mudança de contrato: ${DIA_15}, e antes da folha do mês da mudança`,
  reintegracao: `Reintegração: ${DIA_15}`,
  afastamento_termino: `Término do afastamento: ${DIA_15} ao do retorno`,
  afastamento_demais: `Afastamento: ${DIA_15}`,
  afastamento_recaida_apos_auxilio: 'Mesma doença de um auxílio recente: no primeiro dia do afastamento',
  afastamento_acima_de_15_dias: 'Afastamento de mais de 15 dias: até o 16º dia',
  afastamento_mesma_doenca_em_60_dias: 'Mesma doença em 60 dias: no dia em que a soma chega a 16',
  afastamento_trabalho_ate_15_dias: `Acidente ou doença do trabalho de até 15 dias: ${DIA_15}`,
}

export type CasoDoPrazo = keyof typeof TEXTOS_DOS_CASOS

export interface PrazoDoEvento {
  dia: Dia | null
  caso: CasoDoPrazo | null
  casoTexto: string | null
  /** O que se supôs por falta de dado. */
  suposto: string | null
  /** Por que não há dia. */
  semPrazo: string | null
  /**
   * When true, dia is the unmoved date, so the real deadline may be another day.
   */
  semRegra: boolean
  /** O outro dia possível, enquanto um feriado móvel não se confirma. */
  alternativa: string | null
  chave: string | null
  norma: string | null
  url: string | null
  /** O mês cuja folha tem de ir depois da mudança. */
  antesDaFolha: Mes | null
}

const sem = (semPrazo: string, chave: string | null = null): PrazoDoEvento => ({
  dia: null,
  caso: null,
  casoTexto: null,
  suposto: null,
  semRegra: false,
  alternativa: null,
  semPrazo,
  chave,
  norma: null,
  url: null,
  antesDaFolha: null,
})

const FORA_DA_BASE = 'o prazo ainda não está na Base embutida no aplicativo'

type Linhas = readonly LinhaDeCalculo[]
type LinhaDe = (chave: string) => LinhaDeCalculo | undefined
type Escolha = { chave: string; caso: CasoDoPrazo; suposto?: string }

function contar(
  linha: LinhaDeCalculo,
  regra: Regra,
  escolha: Escolha,
  partida: Partida,
  linhas: Linhas,
): PrazoDoEvento {
  const { chave, caso, suposto = null } = escolha
  const contado = diaDoPrazo(regra, partida, linhas)
  // The spread order decides: sem fills every field and a reason for failure, the citation comes
  // next, the row's own fonte and url beat it, and a computed day clears the reason. Without a
  // computed day suposto stays null, but caso and casoTexto are still set.
  return {
    ...sem('a regra da Base não dá data para este caso (falta o dia do fato?)', chave),
    ...citacaoDaLinha({ base_legal: [], fontes: [], ...linha }),
    // A linha enxuta das contas só traz a citação já escrita.
    ...(linha.fonte && { norma: linha.fonte }),
    ...(linha.url && { url: linha.url }),
    ...(contado && { ...contado, semPrazo: null, suposto }),
    caso,
    casoTexto: TEXTOS_DOS_CASOS[caso],
    antesDaFolha: (regra.antesDaFolha === true && (partida.dia?.slice(0, 7) ?? partida.competencia)) || null,
  }
}

function regraDoDesligamento({ mtvDeslig }: FatoParaPrazo, linhaDe: LinhaDe): Escolha {
  const { desligamento, desligamentoTransferencia } = CHAVES_DOS_PRAZOS
  // The reasons that count as a transfer come from the Base row, not from the code. A missing
  // reason and one outside the list both get the ordinary dismissal rule, but only the missing one
  // is noted as suposto.
  const regra = linhaDe(desligamentoTransferencia)?.valor
  if (ehMapa(regra) && Array.isArray(regra.motivos) && regra.motivos.includes(mtvDeslig))
    return { chave: desligamentoTransferencia, caso: 'desligamento_transferencia' }
  const suposto = mtvDeslig
    ? undefined
    : 'sem o motivo do desligamento, contei os 10 dias — é a data mais cedo (transferência e mudança de CPF vão até o dia 15 do mês seguinte)'
  return { chave: desligamento, caso: 'desligamento', suposto }
}

function escolherRegra(fato: FatoParaPrazo, linhaDe: LinhaDe): Escolha | null {
  const { codigo } = fato
  const regra = (nome: keyof typeof CHAVES_DOS_PRAZOS, caso: CasoDoPrazo) => ({ chave: CHAVES_DOS_PRAZOS[nome], caso })
  // Narrow cases stand before the general one of the same code; swapped, a transfer would get the
  // plain admission rule and an extension the ordinary contract-change rule.
  if (codigo === 'S-2200' && fato.transferencia) return regra('admissaoTransferencia', 'admissao_transferencia')
  if (codigo === 'S-2200' || codigo === 'S-2190') return regra('admissao', 'admissao')
  if (codigo === 'S-2299') return regraDoDesligamento(fato, linhaDe)
  if (codigo === 'S-2205') return regra('alteracaoCadastral', 'alteracao_cadastral')
  if (codigo === 'S-2206' && fato.prorrogacao) return regra('prorrogacaoContrato', 'prorrogacao_contrato')
  if (codigo === 'S-2206') return regra('alteracaoContratual', 'alteracao_contratual')
  return codigo === 'S-2298' ? regra('reintegracao', 'reintegracao') : null
}

function prazoDoAfastamento(fato: FatoParaPrazo, linhaDe: LinhaDe, linhas: Linhas): PrazoDoEvento {
  const chave = CHAVES_DOS_PRAZOS.afastamento
  const linha = linhaDe(chave)
  const casos: Regra[] = Array.isArray(linha?.valor) ? linha.valor.filter(ehMapa) : []
  if (!linha || !casos.length) return sem(FORA_DA_BASE, chave)
  const regraDe = (id: string) => casos.find(caso => caso.id === id)
  // The limit for a long leave is stored inside one of the row's cases, so it has to be read
  // before the case is known.
  const caso = casoDoAfastamento(fato, regraDe('acima_de_15_dias')?.duracaoAcimaDeDias)
  if (typeof caso === 'string') return sem(caso, chave)
  const regra = regraDe(caso.id)
  if (!regra) return sem(`a linha da Base não tem o caso "${caso.id}"`, chave)
  // The case doubles as the Partida, so a leave with only an end is counted from the day after it,
  // not from fato.dia.
  return contar(linha, regra, { chave, caso: `afastamento_${caso.id}`, suposto: caso.suposto }, caso, linhas)
}

/** Até quando o governo espera saber do fato, pela regra que valia no dia dele. */
export function prazoDoFato(
  dado: FatoParaPrazo | null | undefined,
  linhas: Linhas = fonteDaBase().linhas,
): PrazoDoEvento {
  if (!dado || typeof dado !== 'object') return sem('fato ilegível')
  const evento = doCatalogo(dado.codigo)
  if (!evento) return sem(`evento "${dado.codigo || '—'}" fora do catálogo`)
  if (!evento.porTrabalhador || evento.familia === 'folha')
    return sem('evento sem prazo contado do fato (o prazo é o do mês ou o do cadastro)')
  if (!evento.prazoNaBase) return sem('o catálogo não declara prazo para este evento')
  // When a leave arrives without dia, its start or end stands in, so that the row in force at the
  // time can still be found.
  const dia = [dado.dia, dado.afastamento?.inicio, dado.afastamento?.fim].find(ehDiaIso) ?? null
  const fato = { ...dado, dia, competencia: ehMes(dado.competencia) ? dado.competencia : null }
  if (!dia && !fato.competencia) return sem('falta a data do fato (nem o dia nem o mês chegaram)')

  // With only a month, the rule in force on its first day applies: 2026-08 looks up 2026-08-01.
  const data = dia ?? `${fato.competencia}-01`
  const linhaDe: LinhaDe = chave =>
    linhas.find(linha => linha?.chave === chave && linhaConfirmada(linha) && vigenteNoDia(linha, data))
  if (fato.codigo === 'S-2230') return prazoDoAfastamento(fato, linhaDe, linhas)
  const escolha = escolherRegra(fato, linhaDe)
  if (!escolha) return sem('este evento ainda não tem a régua do prazo (a Base traz o texto na agenda do contador)')
  const linha = linhaDe(escolha.chave)
  return linha && ehMapa(linha.valor)
    ? contar(linha, linha.valor, escolha, fato, linhas)
    : sem(FORA_DA_BASE, escolha.chave)
}
