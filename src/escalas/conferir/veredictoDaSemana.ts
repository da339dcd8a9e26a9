/*
 * Turns the computed weekly hours into the sentences shown to whoever is scheduling. A week within
 * the limit yields only information, while one over it yields a block or a warning, depending on
 * modo. The sums arrive ready in the result; here they are only worded.
 */
import { diaEMes } from '@/data/calendario/textos'
import { horasEmTexto } from '../jornada/horas'
import { jornadaLegalNaData } from '../jornada/jornadaLegal'
import { DATA_DA_TRAVA, type ResultadoDaSemana } from './semana'
import { montarVeredicto, type VeredictoDaLei, veredictoVazio } from './veredicto'

const SEM_HORARIO =
  'Um turno sem horário de entrada e saída ficou fora da soma — a semana pode ter mais horas do que o mostrado. Preencha o horário.'

export const COMO_LIBERAR =
  ' Escalar assim exige liberação: quem tem a permissão "Liberar a trava da escala" toca em "Escalar por emergência", logo abaixo, escreve o motivo e toca em "Ligar a liberação". Se você não tem, peça a quem tem.'

/**
 * Keyed by every possible porqueAviso, so a new reason without a sentence does not compile.
 */
const PORQUE_SO_AVISA: Record<Required<ResultadoDaSemana>['porqueAviso'], (semana: ResultadoDaSemana) => string> = {
  'antes-da-trava': () => ` A partir de ${diaEMes(DATA_DA_TRAVA)}, escalar assim exige liberação.`,
  virada: ({ ate }) =>
    ` A semana atravessa ${diaEMes(jornadaLegalNaData(ate).vigenteDe)}, quando o limite muda — por isso só avisa.`,
  plantao: () => ' É a semana longa do próprio plantão, que a seguinte compensa — por isso só avisa.',
  janela: () => '',
}

/** `oQue` é o nome da mudança na frase: "este turno", "esta lotação". */
export function veredictoDaSemana(
  resultado: ResultadoDaSemana | null | undefined,
  nome?: string | null,
  oQue = 'este turno',
): VeredictoDaLei {
  if (!resultado) return veredictoVazio()
  const { de, ate, semAtoMin, comAtoMin, limiteHoras, janela, modo, porqueAviso } = resultado
  const infos = resultado.semHorario ? [SEM_HORARIO] : []
  const dias = `${diaEMes(de)} a ${diaEMes(ate)}`
  const soma = `${horasEmTexto(semAtoMin)} → ${horasEmTexto(comAtoMin)} com ${oQue}`
  if (!resultado.excede)
    return montarVeredicto({
      infos: [
        ...infos,
        `Semana de ${dias}, pela escala e pelos turnos já lançados: ${soma} (limite ${limiteHoras} h).`,
      ],
    })

  // When the seven-day window is what exceeds, the sentence quotes the window's own dates and
  // limit. Otherwise the excess is in minutes: 2820 against 44 h is 2820 − 2640 = 180, three hours
  // over.
  const excesso =
    resultado.pela === 'janela' && janela
      ? `fica com ${horasEmTexto(janela.comAtoMin)} em 7 dias seguidos (${diaEMes(janela.de)} a ${diaEMes(janela.ate)}) — acima de ${janela.limiteHoras} h, ainda que a semana de apuração fique no limite.`
      : `passa de ${limiteHoras} h na semana de ${dias}: ${soma}, ${horasEmTexto(comAtoMin - limiteHoras * 60)} acima do limite (hora extra), pela escala e pelos turnos já lançados.`
  const frase = nome ? `${nome} ${excesso}` : excesso
  // The id must equal the catalogue's, since releases match by id. In any other mode the week only
  // warns, and a missing porqueAviso adds no explanation.
  return modo === 'trava'
    ? montarVeredicto({ infos, bloqueios: [{ id: 'semana-acima-do-limite', texto: frase + COMO_LIBERAR }] })
    : montarVeredicto({ infos, avisos: [frase + PORQUE_SO_AVISA[porqueAviso ?? 'janela'](resultado)] })
}
