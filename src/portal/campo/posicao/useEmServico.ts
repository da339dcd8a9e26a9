/*
 * Tells which service the person is doing now, from four sources: escorts, rounds, visit routes
 * and the scheduled shift with its clock punches. The first source that matches gives the answer
 * at once, without waiting for the rest. Null needs more: the actor, the schedule and all four
 * queries must be settled, otherwise the answer stays undefined.
 */
import { onde } from '@nuvem/cliente/banco'
import { fichaDe } from '@/campo/visitar/direitos'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo, paraMs } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useDiasDaEscala } from '@/escalas/valendo/useDiasDaEscala'
import { useDonoDasRondas } from '@/rondas/fazer/useMinhasRondas'
import { useAuth } from '@/sessao/contexto'
import { estaNoTurno } from './turnoDeAgora'

const HORA_MS = 3_600_000
/** O que ninguém fechou não segue a pessoa até em casa. Uma escolta atravessa o país. */
const MAIS_LONGO_MS = 16 * HORA_MS
const ESCOLTA_MAIS_LONGA_MS = 72 * HORA_MS
const EM_ANDAMENTO = onde('status', '==', 'em_andamento')

/**
 * O serviço desta pessoa que está correndo: só durante ele a central a vê no mapa. Nulo fora do serviço; indefinido, enquanto
 * não se leu o bastante para o saber.
 */
export function useEmServico(): string | null | undefined {
  const { uid, ator } = useAuth()
  const { dono } = useDonoDasRondas()
  const ficha = ator ? fichaDe(ator) : ''
  const agora = useAgora(60_000)
  const hoje = diaNoFuso(agora)
  const ontem = somarDias(hoje, -1)
  // Two days from yesterday, because at 02:00 the running shift may be the one that began at 19:00
  // the evening before.
  const { dias, erro, semFicha } = useDiasDaEscala(ficha, ontem, 2)
  // Hooks cannot be skipped, so without a file id the query is pointed at semColecao. The three
  // queries below do the same with their own ids.
  const batidas = useCollection(
    ficha ? 'pontos' : semColecao,
    onde('funcionarioId', '==', ficha),
    onde('data', '>=', limitesDoPeriodo({ de: ontem, ate: hoje }).de),
  )
  const rondas = useCollection(
    dono ? 'rondas_execucoes' : semColecao,
    onde('visivelA', 'array-contains', dono),
    EM_ANDAMENTO,
  )
  const visitas = useCollection(
    ficha ? 'visitas_execucoes' : semColecao,
    onde('supervisorId', '==', ficha),
    EM_ANDAMENTO,
  )
  const escoltas = useCollection(
    uid ? 'escoltas' : semColecao,
    onde('equipeUids', 'array-contains', uid ?? ''),
    onde('status', 'in', ['em_rota', 'entregue']),
  )
  // An unreadable start counts as time zero, which makes it far too old to be running. Something
  // begun 17 hours ago is over the 16-hour limit for a round or a visit, but within the 72 hours
  // of an escort.
  const correndo = ({ iniciadaEm }: { iniciadaEm: string }, maisLongo = MAIS_LONGO_MS) =>
    agora - (paraMs(iniciadaEm) ?? 0) < maisLongo
  if (escoltas.data.some(escolta => correndo(escolta, ESCOLTA_MAIS_LONGA_MS))) return 'a escolta'
  // The query finds rounds visible to dono; this check narrows them to the ones this user started.
  if (rondas.data.some(ronda => ronda.iniciadaPorUid === uid && correndo(ronda))) return 'a ronda'
  if (visitas.data.some(visita => correndo(visita))) return 'a rota de visitas'
  // The punches must have arrived first, or someone who has already clocked out would briefly
  // count as on shift.
  if (dias && !batidas.carregando && estaNoTurno(dias, agora, batidas.data)) return 'o seu turno'
  // A failed read or a missing record also settles the schedule; otherwise such a person would
  // stay undefined for good.
  const escalaLida = dias || erro || semFicha === 'nao-existe'
  const { carregando } = juntarLeituras(batidas, rondas, visitas, escoltas)
  return ator && escalaLida && !carregando ? null : undefined
}
