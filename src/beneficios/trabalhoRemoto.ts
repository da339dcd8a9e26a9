/*
 * Turns the remote-work entry of an employee record into a checked form and tells whether a given
 * day is worked from home. lerTrabalhoRemoto validates the raw value and either returns the clean
 * form or returns null and adds a message to the caller's `avisos`; ehDiaRemoto then works on that
 * result, and null means no day is remote.
 */
import { ehMapa } from '@nuvem/comum/valores'
import type { TrabalhoRemoto as RegistroDoRemoto } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'

export interface TrabalhoRemoto {
  regime: RegistroDoRemoto['regime']
  diasDaSemana: ReadonlySet<number>
  de: Dia
  ate: Dia | null
  presencialEm: ReadonlySet<Dia>
}

const RT = 'Trabalho remoto na ficha'
const NENHUM_DIA = 'nenhum dia de VT foi tirado por home office.'

/**
 * Returns the first problem found, or null. The order matters: the dates are proved valid before
 * they are compared as text, and weekdays are examined only for the hybrid regime.
 */
function problemaNoRegistro({ regime, diasDaSemana, de, ate }: RegistroDoRemoto): string | null {
  if (regime !== 'hibrido' && regime !== 'integral')
    return `o regime "${regime}" não é híbrido nem integral — ${NENHUM_DIA}`
  if (!ehDiaIso(de)) return `sem a data de início válida ("${de}") — ${NENHUM_DIA} Preencha o "desde" do aditivo.`
  if (ate && !ehDiaIso(ate)) return `a data final "${ate}" não é uma data — ${NENHUM_DIA}`
  if (ate && ate < de) return `termina (${diaBr(ate)}) antes de começar (${diaBr(de)}) — ${NENHUM_DIA}`
  if (regime !== 'hibrido') return null
  if (!Array.isArray(diasDaSemana) || !diasDaSemana.length)
    return `híbrido sem os dias da semana marcados — ${NENHUM_DIA}`
  const estranho = diasDaSemana.findIndex(dia => !Number.isInteger(dia) || dia < 0 || dia > 6)
  return estranho < 0
    ? null
    : `dia da semana "${diasDaSemana[estranho]}" não existe (0 = domingo … 6 = sábado) — ${NENHUM_DIA}`
}

function diasPresenciais(lista: unknown, avisos: string[]): Dia[] {
  if (lista === undefined || lista === null) return []
  if (!Array.isArray(lista)) {
    avisos.push(`${RT}: a lista "dias em que veio ao posto" não é legível e foi ignorada.`)
    return []
  }
  // A bad date costs only itself: it is reported and dropped, while the valid ones still count. A
  // problem in the main fields rejects the whole entry.
  for (const dia of lista)
    if (!ehDiaIso(dia)) avisos.push(`${RT}: o dia presencial "${dia}" não é uma data e foi ignorado.`)
  return lista.filter(ehDiaIso)
}

/** Um registro que não se entende não tira vale de ninguém: diz o que tem e fica de fora. */
export function lerTrabalhoRemoto(guardado: unknown, avisos: string[]): TrabalhoRemoto | null {
  if (guardado === undefined || guardado === null) return null
  const registro = guardado as RegistroDoRemoto
  const problema = ehMapa(guardado)
    ? problemaNoRegistro(registro)
    : `o registro não é legível — ${NENHUM_DIA} Confira a aba Benefícios.`
  if (problema) {
    avisos.push(`${RT}: ${problema}`)
    return null
  }
  const { regime, diasDaSemana, de, ate, presencialEm } = registro
  return {
    regime,
    de,
    ate: ate || null,
    diasDaSemana: new Set(regime === 'hibrido' ? diasDaSemana : []),
    presencialEm: new Set(diasPresenciais(presencialEm, avisos)),
  }
}

/**
 * Both end dates are included, and a day listed as on-site wins over either regime. Hybrid on
 * weekdays 1 and 3 from 2026-06-01: that Monday is remote, Tuesday the 2nd is not, and Wednesday
 * the 3rd is unless listed in presencialEm.
 */
export const ehDiaRemoto = (remoto: TrabalhoRemoto | null, dia: Dia): boolean =>
  remoto !== null &&
  dia >= remoto.de &&
  (!remoto.ate || dia <= remoto.ate) &&
  !remoto.presencialEm.has(dia) &&
  (remoto.regime === 'integral' || remoto.diasDaSemana.has(diaDaSemana(dia)))
