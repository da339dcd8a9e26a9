/*
 * Takes one person's published turnos off the escala and keeps what is needed to put them back.
 * turnosATirar picks the ids, tirarTurnos deletes them in one batch and returns a reduced copy of
 * each, and devolverTurnos accepts that same result to recreate them. The copies live only in the
 * returned value, so a caller that drops it loses the way back. A separate check tells whether
 * someone leaving a posto has published turnos still to come there.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { apagarEmLote, gravarEmLote } from '@/data/gravacao/lote'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { turnosDaPessoa } from '../../conferir/historicoDaEscala'
import { MAXIMO_DIAS_A_COBRIR } from '../../jornada/coberturas'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { LugarNaAgenda } from '../gravarTurnos'
import { idDoTurno, porComecar, soVeioDaEscala } from '../turno'

/** Se há turnos publicados que saem do posto com a lotação: ela volta sem eles. */
export async function saemTurnosPublicados(funcionarioId: string, postoId: string, ultimoDia = ''): Promise<boolean> {
  // A failed read counts as no turnos, so the answer is then false instead of an error.
  const porVir = await turnosDaPessoa(funcionarioId, hoje(), SEM_FIM).catch(() => [])
  const agora = agoraEmMs()
  // The comparison is strict: with the 10th as last day, a turno on the 10th is not counted and
  // one on the 11th is.
  return porVir.some(
    turno => turno.postoId === postoId && turno.data > ultimoDia && soVeioDaEscala(turno) && porComecar(turno, agora),
  )
}

export interface TurnosATirar {
  ids: string[]
  /** Os da mesma cobertura que vêm antes, e não saem. */
  ficam: number
}

/** O turno avulso do dia e, numa cobertura de vários dias, os que ainda vêm. */
export async function turnosATirar(
  { postoId, data }: LugarNaAgenda,
  funcionarioId: string,
  hoje: Dia,
): Promise<TurnosATirar> {
  const id = idDoTurno(postoId, data, funcionarioId)
  // The given day may be the first or the last of its cobertura, so the window reaches the maximum
  // length both ways.
  const emVolta = await turnosDaPessoa(
    funcionarioId,
    somarDias(data, -MAXIMO_DIAS_A_COBRIR),
    somarDias(data, MAXIMO_DIAS_A_COBRIR),
  )
  const turno = emVolta.find(lido => lido.id === id)
  if (!turno) throw new Error('Este turno já saiu da escala.')
  const grupoId = turno.cobre?.grupoId
  const doGrupo = grupoId ? emVolta.filter(({ cobre }) => cobre?.grupoId === grupoId) : [turno]
  // The chosen turno leaves whatever its date; the others of its group must fall on or after both
  // the chosen day and today. For a group from the 10th to the 14th, chosen day 12 and today 13,
  // the 12th, 13th and 14th leave and `ficam` is 2.
  const saem = doGrupo.filter(outro => outro.id === id || (outro.data >= data && outro.data >= hoje))
  return { ids: saem.map(saido => saido.id), ficam: doGrupo.length - saem.length }
}

export interface TurnosTirados {
  texto: string
  nome: string
  recriar: { id: string; corpo: Dados }[]
}

/** O que só o servidor carimba não volta, nem a vaga que então se viu: ele recusaria o turno inteiro. */
const NAO_VOLTAM = [
  'vagaVistaEm',
  'semComparecimento',
  'semFonteDePresenca',
  'alarmeDesfeito',
  'coberturaDoRelogio',
  'veioAfinal',
  'empresaDaPessoa',
  'clienteDoPostoId',
  'criadoEm',
  'atualizadoEm',
]

export async function tirarTurnos(ids: readonly string[], nome: string, dia: Dia): Promise<TurnosTirados> {
  const anteriores = await apagarEmLote('turnos', ids)
  // Copies are matched to ids by position, so both lists must keep the same order. An id with no
  // fields left gets no entry and cannot be restored later.
  const recriar = ids.flatMap((id, i) => {
    const campos = Object.entries(anteriores[i] ?? {}).filter(([campo]) => !NAO_VOLTAM.includes(campo))
    return campos.length ? { id, corpo: Object.fromEntries(campos) } : []
  })
  const texto =
    ids.length > 1
      ? `${ids.length} turnos da cobertura de ${nome} saíram da escala (as já passadas ficaram).`
      : `${nome} saiu da escala de ${diaBr(dia)}.`
  return { texto, nome, recriar }
}

/** O que alguém escalou de novo nesse meio-tempo fica como está. */
export async function devolverTurnos({ nome, recriar }: TurnosTirados): Promise<string> {
  const [primeiro] = recriar
  if (!primeiro) throw new Error('não guardei o turno antes de tirar — escale de novo pela célula')
  const dias = recriar.map(({ corpo }) => corpo.data)
  // One funcionarioId is enough for the query, because the turnos removed together belong to one
  // person.
  const atuais = await lerUmaVez(
    'turnos',
    onde('funcionarioId', '==', primeiro.corpo.funcionarioId),
    onde('data', 'in', dias),
  )
  // Matching is by id: with three to restore and one already there again, two are written and
  // `pulados` is 1.
  const voltam = recriar.filter(({ id }) => !atuais.some(turno => turno.id === id))
  if (!voltam.length)
    throw new Error(
      recriar.length > 1
        ? `os ${recriar.length} turnos já foram escalados de novo — nada a desfazer`
        : 'este turno já foi escalado de novo — nada a desfazer',
    )
  await gravarEmLote(voltam.map(({ id, corpo }) => ({ name: 'turnos', id, data: corpo, criar: true })))
  const pulados = recriar.length - voltam.length
  const aviso = pulados ? `${pulados} turno(s) já tinham sido escalados de novo e ficaram como estão. ` : ''
  return voltam.length > 1
    ? `${aviso}Os ${voltam.length} turnos voltaram para a escala.`
    : `${aviso}${nome} voltou para a escala de ${diaBr(voltam[0]!.corpo.data)}.`
}
