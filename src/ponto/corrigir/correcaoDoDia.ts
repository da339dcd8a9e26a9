import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { batidaSeCorrige, ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { instanteDaBatida, MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import { horarioValido, minutosDoHorario } from '@/escalas/jornada/escala'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import type { JornadaComHistorico } from '@/escalas/jornada/jornadaPorData'
import { tetoDoTurno, turnosDaEscala } from '../frequencia/apurarMes'
import { batidasDoHorario, CAMPOS_DOS_HORARIOS, type HorariosDoDia } from '../frequencia/batidasDoHorario'
import { diaDoRelogio } from '../frequencia/diaDaEscala'
import type { Batida, TipoDeBatida } from '../tipos'

export const SEM_HORARIOS: HorariosDoDia = { entrada: '', saidaAlmoco: '', retornoAlmoco: '', saida: '' }

const DOBRA =
  'Este dia tem dois turnos (dobra). Os quatro campos não representam o dia, e salvar por aqui apagaria o segundo turno — abra um pedido no suporte pelo botão "Ajuda", com o nome da pessoa e o dia.'
const NADA_PREENCHIDO =
  'Nenhum horário preenchido — nada foi gravado. Digite a entrada e a saída (e o intervalo, se houver) e salve de novo.'

/** As dos turnos começados no dia. O que vem solto antes da entrada é o resto da noite anterior, e se corrige nela. */
export function batidasDoDia(batidas: readonly Batida[], dia: Dia, escala: JornadaComHistorico): Batida[] {
  const turnos = turnosDaEscala(batidas, dia.slice(0, 7), escala)
  const doDia = turnos.flatMap(turno => (turno.dia === dia ? turno.marks : []))
  return doDia.slice(
    Math.max(
      0,
      doDia.findIndex(({ tipo }) => ehEntrada(tipo)),
    ),
  )
}

export const recusaDaDobra = (doDia: readonly Batida[]): string | null =>
  doDia.filter(({ tipo }) => ehEntrada(tipo)).length > 1 ? DOBRA : null

export const horariosDasBatidas = (doDia: readonly Batida[]): HorariosDoDia =>
  Object.fromEntries(
    CAMPOS_DOS_HORARIOS.map(([campo, tipo]) => [campo, horaDoInstante(doDia.find(b => mesmoTipo(b.tipo, tipo))?.data)]),
  ) as HorariosDoDia

const emMinutos = (ms: number): number => Math.floor(ms / MS_POR_MINUTO)

const ehAMesma = (batida: Batida, tipo: TipoDeBatida, iso: string): boolean =>
  mesmoTipo(batida.tipo, tipo) && emMinutos(instanteDaBatida(batida)) === emMinutos(Date.parse(iso))

/** Ninguém sai de um plantão de 24 horas tão pouco depois de entrar. */
const PLANTAO_MAIS_CURTO_MIN = 60

/** O instante de cada horário digitado. Num plantão de 24 horas sem intervalo, "07:00 às 07:05" acaba no dia seguinte. */
export function instantesDigitados(
  dia: Dia,
  horarios: HorariosDoDia,
  doDia: readonly Batida[],
  escala: JornadaComHistorico,
): Map<TipoDeBatida, string> {
  const tetoTurnoMin = tetoDoTurno(escala, dia.slice(0, 7))
  const minuto = minutosDoHorario(horarios.entrada)
  const comeco = minuto === null ? dia : diaDoRelogio(dia, minuto, escala)
  const instantes = new Map(batidasDoHorario(comeco, horarios).map(({ tipo, iso }) => [tipo, iso]))
  const entrada = instantes.get('Entrada')
  const saida = instantes.get('Saída')
  // Quem dobrou o plantão sai à hora a que entrou.
  if (!entrada || !saida || (tetoTurnoMin <= MINUTOS_DO_DIA && entrada !== saida)) return instantes
  const amanha = paraISO(Date.parse(saida) + MINUTOS_DO_DIA * MS_POR_MINUTO)
  const curto = emMinutos(Date.parse(saida) - Date.parse(entrada)) < PLANTAO_MAIS_CURTO_MIN
  return curto || doDia.some(batida => ehAMesma(batida, 'Saída', amanha)) ? instantes.set('Saída', amanha) : instantes
}

export type Correcao =
  | { acao: 'criar'; tipo: TipoDeBatida; data: string }
  | { acao: 'mover'; id: string; data: string }
  | { acao: 'apagar' | 'desconsiderar'; id: string }

export const tirar = (batida: Batida): Correcao => ({
  acao: batidaSeCorrige(batida) ? 'apagar' : 'desconsiderar',
  id: batida.id,
})

/** O que muda nas batidas para o dia ficar com estes horários, ou por que nada muda. */
export function correcoesDoDia(
  batidas: readonly Batida[],
  dia: Dia,
  horarios: HorariosDoDia,
  escala: JornadaComHistorico,
): Correcao[] | string {
  const doDia = batidasDoDia(batidas, dia, escala)
  const digitados = Object.values(horarios).filter(hora => hora.trim())
  if (!digitados.length && !doDia.length) return NADA_PREENCHIDO
  const ilegivel = digitados.find(hora => !horarioValido(hora))
  if (ilegivel)
    return `Não consegui entender ${diaBr(dia)} às ${ilegivel} como data e hora — confira o dia e o horário digitados.`

  const instantes = instantesDigitados(dia, horarios, doDia, escala)
  const atuais = horariosDasBatidas(doDia)
  // Salvar sem mudar nada não arruma por conta própria um dia batido fora de ordem.
  if (CAMPOS_DOS_HORARIOS.every(([campo]) => atuais[campo] === horarios[campo])) return []
  return CAMPOS_DOS_HORARIOS.flatMap(([, tipo]): Correcao[] => {
    const data = instantes.get(tipo)
    // Todas as do tipo: ficando a de um toque repetido, ela tomaria o lugar da corrigida.
    const doTipo = doDia.filter(batida => mesmoTipo(batida.tipo, tipo))
    const [primeira, ...repetidas] = doTipo
    if (!data) return doTipo.map(tirar)
    if (primeira && ehAMesma(primeira, tipo, data)) return []
    const jaBatida = batidas.find(batida => !batida.desconsiderada && ehAMesma(batida, tipo, data))
    if (jaBatida) return doTipo.filter(({ id }) => id !== jaBatida.id).map(tirar)
    if (primeira && batidaSeCorrige(primeira))
      return [{ acao: 'mover', id: primeira.id, data }, ...repetidas.map(tirar)]
    return [...doTipo.map(tirar), { acao: 'criar', tipo, data }]
  })
}
