/*
 * Works out where an obligation stands and when the month's payroll deadlines fall. Status is
 * derived on reading, from the stored mark, the proof and a comparison with `hoje`, so no record
 * has to be rewritten when a date passes. Deadlines take another path: agendaTributaria filters
 * the rows, calculadoraDePrazos settles one calendar for the competência, and each key then finds
 * its rule and hands it to vencimentoDaRegra. A lookup that fails yields an entry without a day,
 * whose text says what was missing.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso, ehMes, type Mes, proximaCompetencia } from '../calendario/dias'
import { mesBr } from '../calendario/textos'
import { calendarioDaBase } from './calendarioDaBase'
import { fonteDaBase } from './fonte'
import { type LinhaDeCalculo, linhaConfirmada, vigenteNoDia } from './linhas'
import { dataBr, vencimentoDaRegra } from './prazos'

export const SITUACAO_SUBSTITUIDA = 'substituida'

/**
 * The keys also form the SituacaoDaObrigacao type. mudancaDeSituacao accepts only the first three;
 * overdue, proof and window states are computed.
 */
export const SITUACOES_DA_OBRIGACAO = {
  a_fazer: 'A fazer',
  feita: 'Feita',
  nao_se_aplica: 'Não se aplica a esta empresa',
  vencida: 'Vencida',
  comprovante_anexado: 'Comprovante anexado',
  aberta: 'Aberta',
  abre_em: 'Abre em breve',
  encerrada: 'Encerrada',
  [SITUACAO_SUBSTITUIDA]: 'Saiu da agenda',
}
export type SituacaoDaObrigacao = keyof typeof SITUACOES_DA_OBRIGACAO

export type ObrigacaoDaAgenda = {
  tipo?: string
  vencimento?: Dia | null
  /**
   * Either end may be missing: without `de` the window counts as already open, and without `ate`
   * it ends on `vencimento`.
   */
  janela?: { de?: Dia | null; ate?: Dia | null } | null
  /**
   * Loose text, because only `substituida`, `nao_se_aplica` and `feita` are obeyed; a stored
   * `vencida` is ignored and worked out again from the date.
   */
  situacao?: string
  situacaoMotivo?: string | null
  comprovante?: { anexado?: boolean; documentoId?: string | null } | null
}

export const temComprovante = ({ comprovante }: ObrigacaoDaAgenda): boolean =>
  comprovante?.anexado === true || (typeof comprovante?.documentoId === 'string' && comprovante.documentoId !== '')

/**
 * `||` rather than `??`, so an empty `ate` also falls back to the due date.
 */
const fimDaJanela = ({ janela, vencimento }: ObrigacaoDaAgenda) => janela?.ate || vencimento || null

function situacaoDaJanela(obrigacao: ObrigacaoDaAgenda, hoje: Dia): SituacaoDaObrigacao {
  const inicio = obrigacao.janela?.de
  const fim = fimDaJanela(obrigacao)
  // ISO days sort as text, so plain comparison works. Both limits belong to the window: it closes
  // only on the day after `fim`.
  if (inicio && hoje < inicio) return 'abre_em'
  return fim && hoje > fim ? 'encerrada' : 'aberta'
}

/**
 * The order of the checks is the priority: removal and "does not apply" beat everything, proof
 * beats a plain `feita`, and the date decides only what nobody has marked.
 */
export function situacaoDaObrigacao(obrigacao: ObrigacaoDaAgenda, hoje: Dia): SituacaoDaObrigacao {
  const { situacao, vencimento } = obrigacao
  if (situacao === SITUACAO_SUBSTITUIDA || situacao === 'nao_se_aplica') return situacao
  // Opportunities leave here, before the proof check, so attaching a document never changes their
  // status.
  if (obrigacao.tipo === 'oportunidade') return situacao === 'feita' ? 'feita' : situacaoDaJanela(obrigacao, hoje)
  if (temComprovante(obrigacao)) return 'comprovante_anexado'
  if (situacao === 'feita') return 'feita'
  // A missing or unreadable due date can't be overdue and stays `a_fazer`, as does one due today.
  return ehDiaIso(vencimento) && vencimento < hoje ? 'vencida' : 'a_fazer'
}

export function textoDaJanela(obrigacao: ObrigacaoDaAgenda, hoje: Dia, proximaAbertura?: Dia | null): string {
  const fim = dataBr(fimDaJanela(obrigacao))
  const proxima = proximaAbertura ? ` — próxima abre em ${dataBr(proximaAbertura)}` : ''
  const situacao = situacaoDaJanela(obrigacao, hoje)
  if (situacao === 'abre_em') return `Abre em ${dataBr(obrigacao.janela?.de)}`
  return situacao === 'encerrada' ? `Encerrada em ${fim}${proxima}` : `Aberta até ${fim}`
}

/** Os campos que mudam quando alguém marca a obrigação; `em` é a hora que quem grava escolher. */
export const mudancaDeSituacao = <Instante>(
  situacao: 'a_fazer' | 'feita' | 'nao_se_aplica',
  motivo: string | null,
  porUid: string,
  em: Instante,
) => ({
  situacao,
  situacaoMotivo: situacao === 'nao_se_aplica' ? (motivo ?? '').trim().slice(0, 500) : null,
  situacaoPorUid: porUid,
  situacaoEm: em,
})

export const mesAnoDaAgenda = (mes: unknown): string => mesBr(mes) || '—'

/**
 * Each key must equal the `chave` of a row in the Base, and the order here is the order of the
 * returned list.
 */
export const OBRIGACOES_DO_MES = {
  'agenda.esocial.periodicos.entrega': 'eSocial: remunerações, pagamentos e fechamento (S-1200, S-1210, S-1299)',
  'agenda.inss.folha.recolhimento': 'DARF da DCTFWeb (INSS da folha)',
  'agenda.fgts.mensal.recolhimento': 'Guia do FGTS Digital',
  'agenda.dctfweb.mensal.entrega': 'DCTFWeb: entrega da declaração',
}

export type PrazoDoMes = {
  chave: string
  rotulo: string
  dia: Dia | null
  texto: string
  alternativa: string | null
  fonte: string
  /** Onde ler a norma. */
  url?: string
}

type Prazo = Omit<PrazoDoMes, 'chave' | 'rotulo'>

const semDia = (texto: string, fonte = 'Base Fiscal'): Prazo => ({ dia: null, texto, alternativa: null, fonte })

function calculadoraDePrazos(competencia: string, linhas: readonly LinhaDeCalculo[]): (chave: string) => Prazo {
  if (!ehMes(competencia)) return () => semDia('competência ilegível')
  // Rows are chosen by the month in which the deadline falls, not by the competência: 2024-02
  // looks at 2024-03-28. Day 28 exists in every month. The month check above has to come first.
  const diaDaConsulta = `${proximaCompetencia(competencia)}-28`
  const calendario = calendarioDaBase(linhas, diaDaConsulta)
  if (!calendario) return () => semDia('calendário de dias úteis não encontrado na Base')
  return chave => {
    // The first match wins, so between two confirmed rows in force the order of `linhas` decides.
    const linha = linhas.find(l => l.chave === chave && linhaConfirmada(l) && vigenteNoDia(l, diaDaConsulta))
    if (!linha) return semDia('prazo não encontrado na Base (fale com o contador)')
    const fonte = linha.fonte?.trim() || 'Base Fiscal'
    const vencimento = vencimentoDaRegra(linha.valor, { tipo: 'competencia', competencia }, calendario)
    if (!vencimento) return semDia('a regra da Base não pôde ser lida', fonte)
    const { dia, semRegra, alternativa } = vencimento
    const texto = semRegra
      ? `dia ${dataBr(dia)} (cai em dia sem expediente e a norma não diz se adia — confira com o contador)`
      : `até ${dataBr(dia)}`
    return { dia, texto, alternativa: alternativa?.texto ?? null, fonte, url: linha.url }
  }
}

/** Os prazos da folha de uma competência, sempre os quatro: o que não se sabe diz por quê. */
export function agendaTributaria(
  competencia: Mes,
  linhas: readonly LinhaDeCalculo[] = fonteDaBase().linhas,
  obrigacoes: Record<string, string> = OBRIGACOES_DO_MES,
): PrazoDoMes[] {
  // Entries that are not maps or lack a text key are dropped before the searches read their
  // fields.
  const prazoDe = calculadoraDePrazos(
    competencia,
    linhas.filter(l => ehMapa(l) && typeof l.chave === 'string'),
  )
  return Object.entries(obrigacoes).map(([chave, rotulo]) => ({ chave, rotulo, ...prazoDe(chave) }))
}
