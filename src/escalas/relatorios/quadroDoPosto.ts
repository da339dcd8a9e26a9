/*
 * Works out who was at a post over a list of days, and which team changes held. quadroDoPosto
 * reads the team first, because anyone in it must not appear again as a visitor. The remaining
 * one-off shifts are then split between colleagues covering and service providers. Team rows carry
 * one letter per day in the order of dias, so readers can look a day up by index. mudancasNoPosto
 * stands apart and tests each movement against the livro.
 */
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import { leitorDasAusencias } from '../agenda/rotulosDeAusencia'
import { porPessoa } from '../batidas/registrosDoPonto'
import { naMesmaHora, remanejoTiraDe } from '../conferir/periodosDeTrabalho'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Lotacao, MovimentoDoPosto, Turno } from '../tipos'
import { consta } from '../valendo/turnosValendo'
import {
  type DadosDosPapeisDaEscala,
  peloId,
  registrosDaPessoa,
  SEM_NOME,
  turnoDePrestador,
  turnoNoPeriodo,
} from './dadosDosPapeis'
import { contrapartida, diasDaPessoa, type RegistrosDaPessoa, totaisDosDias, turnoValendo } from './diasDaPessoa'
import { diaDoMovimento, entrouNoPosto, livroDoPosto, pessoasDoPostoPeloLivro } from './livroDoPosto'

const LETRAS = { trabalha: 'T', folga: 'F', cobertura: 'C', ferias: 'Fr', ausencia: 'A' } as const
export const FORA_DO_POSTO = '—'
export type Letra = (typeof LETRAS)[keyof typeof LETRAS] | typeof FORA_DO_POSTO

/** Quem, além do seu turno, cobre outro posto a outras horas, no seu também trabalha: aqui, essa cobertura não conta. */
function turnosNoQuadro(registros: RegistrosDaPessoa, postoId: string): readonly Turno[] {
  const { turnos } = registros
  // When all the shifts are at this post there is nothing to leave out, which saves the second
  // reading of the days.
  if (turnos.every(turno => turno.postoId === postoId)) return turnos
  // Read with no shifts at all, so it tells what the schedule alone foresees for each date.
  const peloHorario = new Map(diasDaPessoa({ ...registros, turnos: [] }).map(dia => [dia.dataISO, dia]))
  // A shift at another post is dropped only on a day the schedule has as work, and only if the
  // time test fails. The day then keeps its 'T' here instead of turning into coverage. On a day
  // off the shift stays.
  return turnos.filter(turno => {
    const { situacao, horario } = peloHorario.get(turno.data) ?? {}
    if (turno.postoId === postoId || situacao !== 'trabalha') return true
    return turno.remanejoId ? remanejoTiraDe(turno, postoId, horario ?? '') : naMesmaHora(turno, horario ?? '')
  })
}

/**
 * Without diasNoPosto all days belong to the post. With it, days outside the set get a dash unless
 * a valid shift places the person here.
 */
export function linhaDaPessoa(
  lotacao: Lotacao,
  dados: DadosDosPapeisDaEscala,
  dias: readonly Dia[],
  diasNoPosto?: ReadonlySet<Dia>,
  postoId = lotacao.postoId,
) {
  // A given diasNoPosto means the livro vouches for the stay, so the schedule is read as active
  // and at this post even if it has since ended or moved. It is a copy, and the caller's object
  // does not change.
  const escalas: Lotacao[] = [diasNoPosto ? { ...lotacao, status: 'Ativo', postoId } : lotacao]
  const registros = { ...registrosDaPessoa(dados, lotacao.funcionarioId, postoId), escalas }
  const comTurno = new Set(registros.turnos.filter(t => t.postoId === postoId && turnoValendo(t)).map(t => t.data))
  const aqui = (dia: Dia) => !diasNoPosto || diasNoPosto.has(dia) || comTurno.has(dia)
  // Filtered before the totals, so plantoes and horas leave out the days that show a dash.
  const lidos = diasDaPessoa({ ...registros, turnos: turnosNoQuadro(registros, postoId) }).filter(({ dataISO }) =>
    aqui(dataISO),
  )
  const situacoes = new Map(lidos.map(({ dataISO, situacao }) => [dataISO, situacao]))
  const { plantoes, horas } = totaisDosDias(lidos)
  // The dash is decided first. A day at the post for which no situation was read falls back to
  // 'F'.
  return {
    nome: peloId(dados.funcionarios, lotacao.funcionarioId)?.nome || 'Colaborador',
    celulas: dias.map((dia): Letra => (aqui(dia) ? LETRAS[situacoes.get(dia) ?? 'folga'] : FORA_DO_POSTO)),
    plantoes,
    horas,
  }
}

const porNome = (a: { nome: string }, b: { nome: string }) => compararTexto(a.nome, b.nome)

function equipeDoPosto(dados: DadosDosPapeisDaEscala, postoId: string, dias: readonly Dia[]) {
  const { escalas, movimentos, funcionarios } = dados
  // With movimentos present, even as an empty list, the livro decides who was here and on which
  // days. Without them the active schedules of the post are used, and the undefined diasNoPosto
  // makes all days count.
  const lotados = movimentos
    ? pessoasDoPostoPeloLivro({ postoId, dias, escalas, movimentos })
    : escalas
        .filter(l => l.postoId === postoId && lotacaoEmVigor(l))
        .map(escala => ({ escala, diasNoPosto: undefined }))
  // Freelancers are removed by two separate tests, on the schedule's own tipoJornada and on the
  // person's record, since either may be the one that says so.
  return lotados
    .filter(({ escala }) => !ehFreelancer({ tipoJornada: escala.tipoJornada }))
    .filter(({ escala }) => !ehFreelancer(peloId(funcionarios, escala.funcionarioId)))
    .map(({ escala, diasNoPosto }) => ({ ...linhaDaPessoa(escala, dados, dias, diasNoPosto, postoId), escala }))
    .sort(porNome)
}

/**
 * Expects at least one shift, all from the same person. Dates go through a Set, so two shifts on
 * one day give a single date, and plantoes later counts one.
 */
function visitaDeFora(turnos: readonly Turno[], dados: DadosDosPapeisDaEscala) {
  const pessoa = peloId(dados.funcionarios, turnos[0]!.funcionarioId)
  return {
    nome: turnos.find(turno => turno.funcionarioNome)?.funcionarioNome || pessoa?.nome || SEM_NOME,
    dias: [...new Set(turnos.map(({ data }) => data))].sort(),
    contrapartidas: [...new Set(turnos.flatMap(turno => contrapartida(turno) ?? []))],
  }
}

export function quadroDoPosto(dados: DadosDosPapeisDaEscala, postoId: string, dias: readonly Dia[]) {
  const pessoas = equipeDoPosto(dados, postoId, dias)
  const daEquipe = new Set(pessoas.map(({ escala }) => escala.funcionarioId))
  // Only valid one-off shifts at this post and within the period remain, without the team, whose
  // shifts linhaDaPessoa has already read.
  const escalados = dados.turnos
    .filter(t => t.postoId === postoId && t.origem === 'avulso' && turnoValendo(t) && turnoNoPeriodo(t, dados))
    .filter(({ funcionarioId }) => !daEquipe.has(funcionarioId))
  const quem = new Set(escalados.map(({ funcionarioId }) => funcionarioId))
  // Quem adoeceu depois de escalado não veio. A falta pode ser ao seu posto: a que é a este recusa o turno.
  const porQueFalta = leitorDasAusencias(
    dados.ocorrencias.filter(({ funcionarioId, status }) => quem.has(funcionarioId) && status !== 'Falta'),
  )
  // A shift that consta stays even if an absence is found for it. Any other is removed as soon as
  // porQueFalta gives a reason.
  const deFora = escalados.filter(turno => consta(turno) || !porQueFalta(turno))
  // Runs once per kind over the same shifts, so each shift falls into exactly one of the two
  // lists. The same person can be in both if their shifts differ in kind.
  const visitas = (dePrestador: boolean) => {
    const turnos = deFora.filter(t => turnoDePrestador(t, peloId(dados.funcionarios, t.funcionarioId)) === dePrestador)
    return [...porPessoa(turnos).values()].map(dela => visitaDeFora(dela, dados)).sort(porNome)
  }
  const prestadores = visitas(true)
  // Cells of those covering are 'C' or empty, never a dash. Prestadores get no grid row and only
  // feed their own list and the set of days.
  return {
    pessoas,
    coberturas: visitas(false).map(visita => ({
      nome: `${visita.nome} (cobertura)`,
      celulas: dias.map((dia): Letra | '' => (visita.dias.includes(dia) ? 'C' : '')),
      plantoes: visita.dias.length,
      contrapartidas: visita.contrapartidas,
    })),
    prestadores,
    diasDePrestador: new Set(prestadores.flatMap(prestador => prestador.dias)),
  }
}

export type QuadroDoPosto = ReturnType<typeof quadroDoPosto>

/**
 * Null marks a kind of movement that is not printed, and the caller skips it. A transfer is worded
 * by comparing the destination with the post that holds the movement.
 */
function textoDaMudanca(movimento: MovimentoDoPosto, { postos }: DadosDosPapeisDaEscala): string | null {
  const { tipo, postoId, postoOrigemId, postoDestinoId } = movimento
  const nome = (id: string | null | undefined) => peloId(postos, id)?.nome || 'outro posto'
  if (tipo === 'acrescimo') return 'entrou no posto'
  if (tipo === 'reducao') return 'saiu do posto'
  if (tipo !== 'transferencia') return null
  return postoDestinoId === postoId
    ? `transferido(a) de ${nome(postoOrigemId)} para cá`
    : `transferido(a) daqui para ${nome(postoDestinoId)}`
}

/** Só as que ficaram: a que se desfez, ou se corrigiu depois, não mudou a equipe do posto. De duas do mesmo dia vale a última. */
export function mudancasNoPosto(dados: DadosDosPapeisDaEscala, postoId: string): string[] {
  const { movimentos = [] } = dados
  // Puts the schedules of this post in front for the livro. toSorted returns a new array, so
  // dados.escalas keeps its order.
  const escalas = dados.escalas.toSorted((a, b) => Number(b.postoId === postoId) - Number(a.postoId === postoId))
  // An entry on the 10th holds if the livro has the person outside on the 9th and inside on the
  // 10th. If it was undone, both days read the same and the movement is dropped. The last
  // comparison also rejects a change in the opposite direction.
  function ficou(movimento: MovimentoDoPosto, dia: Dia) {
    const { estavaNele } = livroDoPosto({ funcionarioId: movimento.funcionarioId, escalas, movimentos })
    const [estava, esta] = [somarDias(dia, -1), dia].map(um => estavaNele(postoId, um))
    return estava !== esta && esta === entrouNoPosto(movimento)
  }
  const linhas = movimentos
    .map(movimento => ({ movimento, dia: diaDoMovimento(movimento) }))
    .filter(({ movimento, dia }) => movimento.postoId === postoId && dia >= dados.deISO && dia <= dados.ateISO)
    .sort((a, b) => compararTexto(a.dia, b.dia) || compararTexto(a.movimento.em, b.movimento.em))
    .flatMap(({ movimento, dia }): [doDia: string, linha: string][] => {
      const pessoa = peloId(dados.funcionarios, movimento.funcionarioId)
      const texto = textoDaMudanca(movimento, dados)
      const nome = movimento.funcionarioNome || pessoa?.nome || SEM_NOME
      return texto && !ehFreelancer(pessoa) && ficou(movimento, dia)
        ? [[`${dia} ${movimento.funcionarioId}`, `${diaEMes(dia)} — ${nome}: ${texto}`]]
        : []
    })
  // The key joins day and person, and the rows come sorted by day and then by em, so a later row
  // of the same day replaces the earlier one.
  return [...new Map(linhas).values()]
}
