/*
 * Checks the chosen days of a remanejo against the work rules as if it were already in place. It
 * rebuilds the person's turnos as they would stand afterwards, then joins the verdicts on the new
 * hours, on each day and on the week before and after. Nothing is saved here: the simulated turnos
 * live only for this check.
 */
import type { Dia } from '@/data/calendario/dias'
import { horasDoTurno } from '../agenda/turno'
import { conferirTurno } from '../conferir/conflitoDaNoite'
import type { NomeDoPosto } from '../conferir/periodosDeTrabalho'
import { reguaNosDias } from '../conferir/reguaDaLei'
import { semanaAntesEDepois } from '../conferir/semana'
import { juntarConferencias, type VeredictoDaLei } from '../conferir/veredicto'
import { veredictoDaSemana } from '../conferir/veredictoDaSemana'
import { type DadosDaPessoa, valendoNasSemanas } from './dadosDaPessoa'
import type { PedidoDeRemanejo } from './remanejo'

type DoPedido = Pick<PedidoDeRemanejo, 'escala' | 'paraPostoId' | 'horario' | 'hojeISO' | 'ausentes'>

/** O horário do destino pode ser outro: a noite, o descanso e a soma da semana se conferem de novo. */
export function leiDoRemanejo(
  { escala, paraPostoId: postoId, horario, hojeISO, ausentes }: DoPedido,
  dias: readonly Dia[],
  dados: DadosDaPessoa,
  nomeDoPosto: NomeDoPosto,
): VeredictoDaLei {
  const { ficha, turnos } = dados
  const escalas = valendoNasSemanas(dados.escalas, dias, dados)
  const { entrada: horaEntrada, saida: horaSaida } = horasDoTurno(horario)
  // Only origin turnos on the moved days leave; those on other days or at other postos stay and
  // still count. The new ones carry 'novo' because the remanejo has no id yet.
  const turnosDepois = [
    ...turnos.filter(turno => turno.postoId !== escala.postoId || !dias.includes(turno.data)),
    ...dias.map(data => ({ data, postoId, horario, remanejoId: 'novo', remanejadaDe: escala.postoId })),
  ]
  // The same escalas go in as before and after, since a remanejo changes turnos and not the
  // lotação; the difference comes from turnosDepois alone.
  const semana = semanaAntesEDepois({ dias, antes: escalas, depois: escalas, turnos, turnosDepois, ausentes, hojeISO })
  const doDia = (dataISO: Dia) =>
    conferirTurno({ dataISO, horario, postoId, escalas, turnos: turnosDepois, nomeDoPosto })
  const veredicto = juntarConferencias(
    reguaNosDias({ jornada: { ...escala, horaEntrada, horaSaida }, pessoa: ficha }, dias),
    ...dias.map(doDia),
    veredictoDaSemana(semana, escala.funcionarioNome, 'este remanejo'),
  )
  return { ...veredicto, infos: [] }
}
