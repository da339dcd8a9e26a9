/*
 * Compares the contracted places of an event with its roster and turns the result into counts and
 * ready sentences. Places and people are grouped by function as text and matched function by
 * function, so a surplus in one does not hide a gap in another. Two views of the roster are used:
 * equipeQueConta keeps refusals, for counting answers, and equipeNasVagas drops them, for counting
 * who takes a place. The current time comes in as an argument.
 */
import type { Prestador } from '@/cadastro/prestador'
import { agruparPor } from '@/data/empresa/agruparPor'
import { soma } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import type { Evento } from '../tipos'
import { equipeNasVagas, equipeQueConta } from './contasDaNoite'
import { horaDaApresentacao, instanteDaHora } from './horasDaNoite'
import { valor } from './valores'

/**
 * Only exactly 1 takes the singular, so zero reads as '0 vagas'.
 */
export const comNome = (n: number, singular: string, plural: string): string => `${n} ${n === 1 ? singular : plural}`

type DaEquipe = Pick<Evento, 'vagas' | 'escalados'>

/** Quantas vagas há em cada função, na ordem em que aparecem. */
const vagasPorFuncao = ({ vagas }: Pick<Evento, 'vagas'>): [funcao: string, vagas: number][] =>
  [...agruparPor(vagas ?? [], v => String(v.funcao ?? ''))].map(([funcao, linhas]) => [
    funcao,
    soma(linhas.map(v => Math.max(0, valor(v.quantidade)))),
  ])

/** Quem disse que vai e já não tem vaga, porque alguém as diminuiu depois: a porta deixa-o entrar, e recebe. */
export function acimaDasVagas(evento: DaEquipe): string | null {
  // A function with people but no contracted line counts as 0 places, so everyone in it is
  // surplus. Five people for three places read as '(5 para 3 vagas)'.
  const contratadas = new Map(vagasPorFuncao(evento))
  const sobram = [...agruparPor(equipeNasVagas(evento), e => String(e.funcao ?? ''))].flatMap(([funcao, pessoas]) => {
    const vagas = contratadas.get(funcao) ?? 0
    return pessoas.length > vagas ? [`${funcao} (${pessoas.length} para ${comNome(vagas, 'vaga', 'vagas')})`] : []
  })
  return sobram.length
    ? `há mais gente na equipe do que vagas: ${sobram.join(', ')}. Avise quem sobra e tire-o da equipe, ou aumente as vagas: quem vier entra, e recebe.`
    : null
}

/** O convite só se responde com o rosto: os outros, alguém tem de chamar. */
export function semRostoNaEquipe(
  evento: DaEquipe,
  fichas: ReadonlyMap<string, Pick<Prestador, 'temBiometria'>>,
): string | null {
  // People without an entry in fichas are skipped and not counted as lacking a face: the empty
  // list vanishes in flatMap.
  const sem = equipeNasVagas(evento)
    .flatMap(({ prestadorId }) => fichas.get(prestadorId) ?? [])
    .filter(({ temBiometria }) => !temBiometria).length
  return sem
    ? `${comNome(sem, 'da equipe ainda não tem o rosto cadastrado, e não consegue', 'da equipe ainda não têm o rosto cadastrado, e não conseguem')} responder pelo link.`
    : null
}

export function respostasDaEquipe(evento: DaEquipe) {
  const equipe = equipeQueConta(evento)
  const quantos = (confirmacao: string) => equipe.filter(e => e.confirmacao === confirmacao).length
  const confirmados = quantos('confirmado')
  const recusados = quantos('recusado')
  const vagas = soma((evento.vagas ?? []).map(v => valor(v.quantidade)))
  // vagasAbertas here means places without a confirmation, over the whole event;
  // explicacaoDaEquipe counts places with nobody in them. With 5 places of one function and 4
  // people, 2 of them confirmed, this gives 3 and the other gives 1. semResposta is whatever is
  // neither confirmed nor refused.
  return {
    confirmados,
    recusados,
    semResposta: equipe.length - confirmados - recusados,
    total: equipe.length,
    pct: equipe.length ? (confirmados / equipe.length) * 100 : 0,
    vagas,
    vagasAbertas: Math.max(0, vagas - confirmados),
  }
}

/** Os números da equipe e, de cada um, a frase que diz de onde ele vem. */
export function explicacaoDaEquipe(evento: DaEquipe) {
  const { confirmados, recusados, semResposta, vagas } = respostasDaEquipe(evento)
  const ocupam = equipeNasVagas(evento)
  const porFuncao = agruparPor(ocupam, e => String(e.funcao ?? ''))
  // The floor of zero is applied per function, before adding up. Two short in one function and one
  // too many in another make 2 open places, not 1.
  const abertasPorFuncao = vagasPorFuncao(evento)
    .map(([funcao, contratadas]) => ({
      funcao,
      abertas: Math.max(0, contratadas - (porFuncao.get(funcao)?.length ?? 0)),
    }))
    .filter(f => f.abertas > 0)
  const vagasAbertas = soma(abertasPorFuncao.map(f => f.abertas))
  const recusaram = comNome(recusados, 'recusou', 'recusaram')
  const abertas = abertasPorFuncao.map(f => `${f.funcao} (${f.abertas})`).join(', ')
  // Parts with a zero count are left out of the sentences, so 'recusaram' appears only when
  // somebody refused.
  return {
    vagas,
    naEscala: ocupam.length,
    confirmados,
    semResposta,
    recusados,
    vagasAbertas,
    abertasPorFuncao,
    explica: {
      equipe: `${comNome(ocupam.length, 'pessoa ocupa', 'pessoas ocupam')} vaga, de ${comNome(vagas, 'vaga contratada', 'vagas contratadas')}. Quem recusou o convite ou foi trocado não conta${recusados ? ` (${recusaram})` : ''}.`,
      confirmados: `${[
        `${comNome(confirmados, 'confirmou', 'confirmaram')} pelo link`,
        semResposta && comNome(semResposta, 'ainda não respondeu', 'ainda não responderam'),
        recusados && recusaram,
      ]
        .filter(Boolean)
        .join('; ')}.`,
      abertas: vagasAbertas
        ? `${comNome(vagasAbertas, 'vaga sem ninguém', 'vagas sem ninguém')}: ${abertas}. Escale alguém nessa função ou ela fica descoberta.`
        : null,
    },
  }
}

export type UrgenciaDaCobertura = 'completo' | 'critico' | 'atencao' | 'tranquilo'

export interface CoberturaDoEvento {
  faltam: number
  porFuncao: { funcao: string; faltam: number }[]
  /** Negativo depois da hora; nulo quando não se sabe. */
  minutosParaApresentar: number | null
  urgencia: UrgenciaDaCobertura
  frase: string
}

/**
 * In minutes, like the values they are compared with: 720 here and 2880 below.
 */
const MEIO_DIA = 12 * 60
const DOIS_DIAS = 48 * 60

/**
 * The sign is dropped, and precision falls as the time grows: 45 gives '45 min', 125 gives '2h05',
 * 800 gives '13h' and 3000 gives '2 dias'.
 */
function duracao(minutos: number): string {
  const m = Math.abs(minutos)
  const horas = Math.floor(m / 60)
  if (m < 60) return `${m} min`
  if (m < MEIO_DIA) return m % 60 ? `${horas}h${String(m % 60).padStart(2, '0')}` : `${horas}h`
  return m < DOIS_DIAS ? `${horas}h` : `${Math.floor(horas / 24)} dias`
}

/**
 * The limits are inclusive: 720 minutes is still 'critico' and 2880 still 'atencao'. A time
 * already past is also 'critico', while an unknown time gets the middle level.
 */
function urgenciaDaFalta(minutos: number | null): UrgenciaDaCobertura {
  if (minutos === null) return 'atencao'
  if (minutos <= MEIO_DIA) return 'critico'
  return minutos <= DOIS_DIAS ? 'atencao' : 'tranquilo'
}

function quandoEh(minutos: number | null): string {
  if (minutos === null) return ''
  // Zero still counts as ahead and reads 'em 0 min'; the started notice begins at -1.
  return minutos < 0 ? ' · JÁ COMEÇOU' : ` · em ${duracao(minutos)}`
}

/** Quem ainda falta na equipe e quanto tempo resta para achar. */
export function eventoCobertura(
  evento: DaEquipe & Partial<Pick<Evento, 'data' | 'horaChegada' | 'horaInicio'>>,
  agoraMs: number,
): CoberturaDoEvento {
  // Without a presentation time the count runs to 00:00 of the event's date.
  const apresentacao = instanteDaHora(evento.data, horaDaApresentacao(evento) || '00:00')
  // Math.round gives -0 for a small negative fraction, and adding 0 turns it into plain 0.
  const minutosParaApresentar = apresentacao === null ? null : Math.round((apresentacao - agoraMs) / 60_000) + 0
  const vao = agruparPor(equipeNasVagas(evento), e => String(e.funcao ?? ''))
  // The largest gap comes first, and equal gaps are ordered by function name.
  const porFuncao = vagasPorFuncao(evento)
    .map(([funcao, vagas]) => ({ funcao, faltam: Math.max(0, vagas - (vao.get(funcao)?.length ?? 0)) }))
    .filter(f => f.faltam > 0)
    .sort((a, b) => b.faltam - a.faltam || compararTexto(a.funcao, b.funcao))
  const faltam = soma(porFuncao.map(f => f.faltam))
  // A full team is 'completo' with an empty phrase however close the event is, so urgency is
  // judged by time only when someone is missing.
  if (!faltam) return { faltam, porFuncao, minutosParaApresentar, urgencia: 'completo', frase: '' }
  // The function is named only when it is the only one short, as in 'faltam 2 vagas de' plus its
  // name; gaps in several functions are merged, as in 'faltam 5 pessoas'.
  const quem =
    porFuncao.length === 1 ? `${faltam} vaga${faltam > 1 ? 's' : ''} de ${porFuncao[0]!.funcao}` : `${faltam} pessoas`
  return {
    faltam,
    porFuncao,
    minutosParaApresentar,
    urgencia: urgenciaDaFalta(minutosParaApresentar),
    frase: `${faltam > 1 ? 'faltam' : 'falta'} ${quem}${quandoEh(minutosParaApresentar)}`,
  }
}
