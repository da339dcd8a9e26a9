/*
 * Decides who may punch at a clock without being asked about cover, who may punch as staff of the
 * whole company, and who is missing from the posts right now. The first two share emVigorDe and
 * impedimento, so the same state of a person's assignments stops both. The list of the missing
 * follows another path: escalaDoDia gives the people expected at each post, those already
 * accounted for are removed, and each one left gets the day on which the shift began.
 */
import { temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { escalaDoDia, type PessoaDoPosto, turnoCobreOInstante } from '@/escalas/agenda/escalaDoDia'
import { idDoTurno } from '@/escalas/agenda/turno'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { turnoRecusado } from '../../batidas/ondeBateu'
import type { DispositivoPareado, Ponto } from '../../tipos'
import { SEM_LOTACAO_ATIVA } from '../postosDoRelogio'

const emVigorDe = (lotacoes: readonly Lotacao[], funcionarioId: string): Lotacao[] =>
  lotacoes.filter(lotacao => lotacao.funcionarioId === funcionarioId && lotacaoEmVigor(lotacao))

/** Por que a pessoa não cobre posto nenhum neste dia; vazio se pode. */
function impedimento(dela: readonly Lotacao[], funcionarioId: string, dia: Dia): string {
  // Has to come first: on an empty list the some below finds nothing and would return '', which
  // means the person may punch.
  if (!dela.length) return SEM_LOTACAO_ATIVA
  if (temEscalaDeFreelancer(funcionarioId, dela))
    return 'Diarista não bate no relógio de ponto. Fale com o supervisor para o registro da diária.'
  return dela.some(({ escalaZerada }) => periodoNaData(escalaZerada, dia))
    ? 'Sua escala está zerada hoje (afastamento ou rescisão). Fale com o RH.'
    : ''
}

interface QuemChega {
  aparelho: Pick<DispositivoPareado, 'aceitaEmpresaToda'> | null
  lotacoes: readonly Lotacao[]
  funcionarioId: string
  dia: Dia
}

export function elegivelNaEmpresaToda({ aparelho, lotacoes, funcionarioId, dia }: QuemChega) {
  // The flag must be exactly true. A null device or an unset field gives the refusal without
  // looking at the assignments.
  const motivo =
    aparelho?.aceitaEmpresaToda === true
      ? impedimento(emVigorDe(lotacoes, funcionarioId), funcionarioId, dia)
      : 'Este relógio só aceita os postos dele.'
  return { ok: !motivo, motivo }
}

interface DiasDoRelogio {
  turnos: readonly Turno[]
  postosDoAparelho: ReadonlySet<string>
  /** O primeiro é hoje. */
  dias: readonly Dia[]
  batidasDeCobertura: readonly Ponto[]
  dispositivoId: string
  lotacoes: readonly Lotacao[]
}

/** Quem está escalado nos postos do relógio, ou já bateu nele como cobertura, e em que posto: bate sem a pergunta. */
export function coberturasDoRelogio(relogio: DiasDoRelogio): Map<string, string> {
  const { postosDoAparelho, dias, dispositivoId } = relogio
  const daqui = (postoId: string, dia: Dia) => postosDoAparelho.has(postoId) && dias.includes(dia)
  const turnos = relogio.turnos.filter(({ postoId, data }) => daqui(postoId, data))
  // Keyed by post, day and person, so a refusal on one day leaves the other days alone. Without
  // this set, the punch behind a refused shift would bring the person back in the second loop
  // below.
  const recusados = new Set(turnos.filter(turnoRecusado).map(t => idDoTurno(t.postoId, t.data, t.funcionarioId)))
  const postoDe = new Map<string, string>()
  // The first post noted for a person stays. Shifts are read before punches, so someone with a
  // shift at one post and a cover punch at another is mapped to the post of the shift.
  const anotar = (funcionarioId: string, postoId: string) =>
    postoDe.has(funcionarioId) || postoDe.set(funcionarioId, postoId)

  for (const turno of turnos)
    if (!turnoRecusado(turno) && turno.vinculo !== 'freelancer') anotar(turno.funcionarioId, turno.postoId)
  for (const { funcionarioId, cobertura, dispositivoId: onde } of relogio.batidasDeCobertura)
    if (cobertura && onde === dispositivoId && daqui(cobertura.postoId, cobertura.dia))
      if (!recusados.has(idDoTurno(cobertura.postoId, cobertura.dia, funcionarioId)))
        anotar(funcionarioId, cobertura.postoId)

  const lotacoes = relogio.lotacoes.filter(({ funcionarioId }) => postoDe.has(funcionarioId))
  // A missing or empty list of devices means no restriction. One current assignment tied only to
  // other devices is enough to take the person out of the map.
  const presaAOutro = ({ dispositivosPermitidos: ids }: Lotacao) => !!ids?.length && !ids.includes(dispositivoId)
  return new Map(
    [...postoDe].filter(([id]) => {
      const dela = emVigorDe(lotacoes, id)
      // With no days at all, daqui accepts nothing and postoDe is already empty, so the '' never
      // reaches impedimento.
      return !impedimento(dela, id, dias[0] ?? '') && !dela.some(presaAOutro)
    }),
  )
}

export interface Faltante {
  funcionarioId: string
  nome: string
  postoId: string
  postoNome: string
  horario: string
  /** O do turno que ficou sem ninguém: depois da meia-noite, ainda é o da véspera. */
  dia: Dia
}

interface EscalaAgora {
  agoraMs: number
  turnos: readonly Turno[]
  lotacao: readonly Lotacao[]
}

interface QuemFalta extends EscalaAgora {
  postos: readonly Posto[]
  quemCobre: string
  jaBateram: ReadonlySet<string>
  teto?: number
}

function diaDoTurnoDe(pessoa: PessoaDoPosto, postoId: string, { agoraMs, turnos }: EscalaAgora): Dia {
  const { funcionarioId, horario } = pessoa
  const hoje = diaNoFuso(agoraMs)
  const publicados = turnos.filter(turno => turno.funcionarioId === funcionarioId && turno.postoId === postoId)
  // Published shifts are tried first, then the person's timetable laid over today and over
  // yesterday. At 02:00 on the 10th, a 19:00–07:00 timetable does not cover the instant as a shift
  // of the 10th but does as one of the 9th, so the answer is the 9th. If nothing covers the
  // instant, today is used.
  const possiveis = [...publicados, ...[hoje, somarDias(hoje, -1)].map(data => ({ data, horario }))]
  return possiveis.find(turno => turnoCobreOInstante(turno, agoraMs))?.data ?? hoje
}

export function faltantesNosPostos({ postos, quemCobre, jaBateram, teto = 8, ...agora }: QuemFalta): Faltante[] {
  // Grows while the posts are walked: add returns the Set, which is truthy, so the filter below
  // keeps a person the first time and drops them at any later post. Posts earlier in the list
  // therefore also fill the places under teto first.
  const fora = new Set([quemCobre, ...jaBateram])
  return postos
    .flatMap(({ id: postoId, nome: postoNome, regimeEscala }) => {
      const { motivo, escalados, outros } = escalaDoDia({ ...agora, postoId, regime: regimeEscala })
      return (motivo === 'turnos' ? escalados.filter(({ vinculo }) => vinculo !== 'freelancer') : outros)
        .filter(({ funcionarioId }) => !fora.has(funcionarioId) && fora.add(funcionarioId))
        .map(pessoa => ({
          funcionarioId: pessoa.funcionarioId,
          nome: pessoa.nome,
          postoId,
          postoNome: postoNome || 'posto',
          horario: pessoa.horario,
          dia: diaDoTurnoDe(pessoa, postoId, agora),
        }))
    })
    .slice(0, teto)
}

/** Só num posto que publica a escala, e que tem alguém publicado para agora. */
export function foraDosTurnosPublicados(funcionarioId: string, posto: Posto | undefined, agora: EscalaAgora): boolean {
  // With no post there is no schedule to be outside of, so the answer is false.
  if (!posto) return false
  const { motivo, escalados } = escalaDoDia({ ...agora, postoId: posto.id, regime: posto.regimeEscala })
  return motivo === 'turnos' && !escalados.some(pessoa => pessoa.funcionarioId === funcionarioId)
}
