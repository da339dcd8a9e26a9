/*
 * Works out which days already lived would switch between work and day off if a jornada changed,
 * and words the warning to be confirmed first. A window of past days is fixed from today, the
 * state of the previous month and an optional start date. Each day in it is then read under the
 * old and the new jornada, and only the differences are counted. The counts of several lotações
 * can be added into a single warning, whose key ties the confirmation to exactly those results.
 */
import { type Dia, diasEntre, ehDiaIso, type Mes, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { diasSeguidos } from '../agenda/quadro'
import { folgaPelaEscala, folgasDeclaradas, type JornadaComExcecoes } from '../jornada/escala'
import { periodoNaData } from '../jornada/escalaZerada'
import { historicoDaJornada, type JornadaComHistorico, jornadaNaData } from '../jornada/jornadaPorData'
import { competenciaAnteriorDaData } from '../jornada/trocaDeEscala'
import type { Jornada } from '../tipos'
import { dataDaMudanca, type MudancaEmLote, tocaAJornada } from './mudancaEmLote'

export interface JanelaDoPassado extends Periodo {
  dias: number
  /** Quando ele conta como aberto. */
  mesAnterior: Mes | null
  /**
   * True when nobody could say whether the previous month is open; the window then includes that
   * month.
   */
  incerto: boolean
}

/** Os dias já vividos que a folha ainda lê; sem saber do mês anterior, ele conta como aberto. */
export function janelaDoPassado(hoje: Dia, mesAnteriorAberto: boolean | null, aPartirDe?: Dia): JanelaDoPassado | null {
  if (!ehDiaIso(hoje)) return null
  // Only an explicit false closes the previous month; null is treated like true.
  const mesAnterior = mesAnteriorAberto === false ? null : competenciaAnteriorDaData(hoje)
  const primeiro = `${mesAnterior ?? hoje.slice(0, 7)}-01`
  // ISO dates compare correctly as strings. A start date can only shorten the window, never
  // stretch it back beyond the open months.
  const de = ehDiaIso(aPartirDe) && aPartirDe > primeiro ? aPartirDe : primeiro
  const dias = diasEntre(de, hoje) ?? 0
  // The window ends yesterday. For today 2026-06-20 with the previous month closed it runs from
  // 2026-06-01 to 2026-06-19, 19 days; a start of 2026-06-15 leaves 5. On the first of a month
  // whose predecessor is closed there are 0 days, hence null.
  return dias > 0 ? { de, ate: somarDias(hoje, -1), dias, mesAnterior, incerto: mesAnteriorAberto === null } : null
}

const textoDaJanela = ({ de, ate }: Periodo): string => `${diaBr(de)} a ${diaBr(ate)}`

export function efeitoDaDataNoLote(
  mudanca: MudancaEmLote,
  hoje: Dia,
  mesAnteriorAberto: boolean | null,
): string | null {
  // A change that only moves people to another posto gets no text here, even when it carries a
  // date.
  if (!tocaAJornada(mudanca)) return null
  const aPartirDe = dataDaMudanca(mudanca)
  const janela = janelaDoPassado(hoje, mesAnteriorAberto, aPartirDe)
  if (!aPartirDe)
    return (
      janela &&
      `Vale também para trás: o sistema ainda não guarda a jornada por data, então o espelho e a prévia da folha dos dias já passados (${textoDaJanela(janela)}) passam a ser calculados com a jornada nova. Mês com folha já fechada não muda.`
    )
  const data = diaBr(aPartirDe)
  const osDeAntes = `Os dias antes de ${data} continuam medidos pela jornada de antes (ela fica guardada na lotação).`
  // The window begins on the chosen date only if that date lies within the open past. A start of
  // today leaves no window, so the short text is used.
  return janela?.de === aPartirDe
    ? `Vale a partir de ${data}, que já passou: o espelho e a prévia da folha dos dias ${textoDaJanela(janela)} passam a ser calculados com a jornada nova. ${osDeAntes} Mês com folha já fechada não muda.`
    : `Vale a partir de ${data}. ${osDeAntes}`
}

function avisoDosDiasZerados(quantos: number): string {
  // Turns NaN into 0, drops fractions and lifts negatives to 0, so 2.7 counts as 2 and -3 gives no
  // warning.
  const n = Math.max(0, Math.trunc(quantos) || 0)
  if (!n) return ''
  const oQueFica =
    n === 1
      ? '1 dia que mudaria de lado fica como está: a escala está zerada nesse dia'
      : `${n} dias que mudariam de lado ficam como estão: a escala está zerada nesses dias`
  return `${oQueFica} (afastamento, licença ou rescisão em andamento) e a frequência não cobra jornada ali — se houve batida num deles, o dia segue a jornada e merece conferência no espelho.`
}

interface DiasReescritos {
  pessoas: number
  viramTrabalho: number
  viramFolga: number
  /**
   * Days that would switch sides but fall in a zeroed period; they are left out of the two counts
   * above.
   */
  naZerada: number
}

export interface PassadoReescrito extends DiasReescritos {
  janela: Periodo
  texto: string
  /** A confirmação vale só para ela. */
  chave: string
}

function avisoDoPassado({ pessoas, viramTrabalho, viramFolga, naZerada }: DiasReescritos, janela: Periodo): string {
  const partes = [
    viramTrabalho === 1 &&
      '1 dia que era folga passa a ser dia de trabalho — sem batida, vira falta e entra na prévia da folha e na conta de VT/VR',
    viramTrabalho > 1 &&
      `${viramTrabalho} dias que eram folga passam a ser dia de trabalho — sem batida, viram falta e entram na prévia da folha e na conta de VT/VR`,
    viramFolga > 0 &&
      `${viramFolga === 1 ? '1 dia de trabalho vira' : `${viramFolga} dias de trabalho viram`} folga — o plantão já cumprido nele passa a contar como trabalho em folga`,
  ]
  // The trim removes the space left at the end when there are no zeroed days to mention.
  return `Isto reescreve o passado de ${pessoas} ${pessoas === 1 ? 'lotação' : 'lotações'} (${textoDaJanela(janela)}): ${partes.filter(Boolean).join('; e ')}. Se a mudança vale só daqui para a frente, não confirme no escuro: depois de aplicar, esses dias têm de ser corrigidos no espelho de cada pessoa — ou deixe a mudança para logo depois do fechamento da folha, quando há menos dias passados. ${avisoDosDiasZerados(naZerada)}`.trim()
}

type LotacaoNoTempo = JornadaComHistorico & JornadaComExcecoes

interface TrocaNoPassado {
  antes: LotacaoNoTempo & { id?: string }
  /** Os campos da jornada que mudam. */
  depois: Jornada
  hoje: Dia
  mesAnteriorAberto: boolean | null
  aPartirDe?: Dia
  admissao?: Dia
}

export function passadoDaLotacao(troca: TrocaNoPassado): PassadoReescrito | null {
  // With no admissao the empty string sorts before every date, so the admission test in the loop
  // skips nothing.
  const { antes, depois, aPartirDe = '', admissao = '' } = troca
  const janela = janelaDoPassado(troca.hoje, troca.mesAnteriorAberto, aPartirDe)
  if (!janela) return null
  // Order matters: the new fields cover the old ones, and the history computed from both goes
  // last. A field missing from depois keeps its old value, but one present as undefined would
  // erase it.
  const nova = { ...antes, ...depois, ...historicoDaJornada(antes, depois, aPartirDe) }
  // Como na frequência, o ciclo sem dia-base se conta da admissão.
  const folga = (lotacao: LotacaoNoTempo, dia: Dia) => {
    const doDia = jornadaNaData(lotacao, dia)
    // The zeroed period is removed so that both sides are compared on the bare pattern; the loop
    // looks it up separately to choose the counter.
    return folgaPelaEscala(dia, { ...doDia, diaBase: doDia.diaBase || admissao, escalaZerada: undefined })
  }
  const contas = { pessoas: 1, viramTrabalho: 0, viramFolga: 0, naZerada: 0 }
  for (const dia of diasSeguidos(janela.de, janela.dias)) {
    const eraFolga = folga(antes, dia)
    // Days before admission are not counted, nor are days with the same answer on both sides.
    if (dia < admissao || eraFolga === folga(nova, dia)) continue
    // A zeroed day goes to naZerada whichever way it would switch. Otherwise an old day off
    // becomes work, and an old work day becomes a day off.
    contas[periodoNaData(antes.escalaZerada, dia) ? 'naZerada' : eraFolga ? 'viramTrabalho' : 'viramFolga']++
  }
  const { viramTrabalho, viramFolga } = contas
  // Zeroed days alone ask for no confirmation.
  if (!viramTrabalho && !viramFolga) return null
  const padrao = [nova.tipoJornada, nova.diaBase, folgasDeclaradas(nova.diasFolga).join()]
  // Any new count, window or pattern gives another key, so an earlier confirmation stops matching.
  // As the window's last day is part of it, the key also changes from one day to the next.
  const chave = [antes.id, viramTrabalho, viramFolga, janela.de, janela.ate, ...padrao].join('|')
  return { ...contas, janela, texto: avisoDoPassado(contas, janela), chave }
}

export function somarPassados(passados: readonly PassadoReescrito[]): PassadoReescrito | null {
  // Besides having nothing to confirm, an empty list would make the reduce without an initial
  // value throw.
  if (!passados.length) return null
  const soma = (conta: keyof DiasReescritos) => passados.reduce((total, passado) => total + passado[conta], 0)
  const contas = {
    pessoas: passados.length,
    viramTrabalho: soma('viramTrabalho'),
    viramFolga: soma('viramFolga'),
    naZerada: soma('naZerada'),
  }
  // The text needs one window, so the one reaching furthest back stands for all; on a tie the
  // first is kept.
  const { janela } = passados.reduce((maior, passado) => (passado.janela.de < maior.janela.de ? passado : maior))
  return {
    ...contas,
    janela,
    texto: avisoDoPassado(contas, janela),
    chave: passados.map(({ chave }) => chave).join(';'),
  }
}

export const CONFIRME_O_PASSADO = 'Confirme os dias já passados que mudam de lado antes de aplicar.'
