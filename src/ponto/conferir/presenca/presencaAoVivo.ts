/*
 * Builds the live attendance picture for one day: a line per person, then per posto, per client
 * and overall. lerLugares makes the lines through leitorDasLinhas and hands them to
 * lugaresDeAgora, which settles where each person counts now and which places are open.
 * presencaDosPostos then groups those lines twice, by the posto of the line and by the posto where
 * the person counts, and presencaAoVivo gathers the postos into clients and picks the ones with
 * gaps. The inputs arrive in a single PedidoDaPresenca, and the optional memoria lets repeated
 * calls reuse a person's day.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { estaAtivaEm, type FichaComSituacao } from '@/cadastro/situacaoDaPessoa'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Andamento } from '@/data/leituras/colecoes'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import { horasDoTurno } from '@/escalas/agenda/turno'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { daPessoa, type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import { diaDaBatida, instanteDaBatida, resumirTurnos } from '@/escalas/batidas/turnosDeBatidas'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import {
  type JornadaDaFrequencia,
  jornadaParaFrequencia,
  type PessoaDaFrequencia,
  type Tolerancias,
  toleranciasDoPonto,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { lotacaoNoPeriodo, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto, ResumoDasVagas, Turno } from '@/escalas/tipos'
import type { RondaComecada } from '@/escalas/valendo/presenca'
import { desvioDoAlmocoFixo } from '../../frequencia/almoco'
import { situacaoDeHoje, turnosDaEscala } from '../../frequencia/apurarMes'
import { periodosDeFeriasDe } from '../../frequencia/frequenciaDaPessoa'
import type { AjusteDeFrequencia, Batida, TipoDeBatida } from '../../tipos'
import { deixaVazio, type LugarDaPessoa, lugaresDeAgora } from './lugaresDeAgora'
import {
  type EstadoDoPosto,
  estadoDaPresencaNoPosto,
  type ResumoDaPresenca,
  resumoDaPresenca,
} from './resumoDaPresenca'

type Pessoa = PessoaDaFrequencia & FichaComSituacao & FichaComEmpresas & { nome: string }

/** O que a lotação e as batidas dizem de hoje. */
export interface DiaDaPessoa {
  status: SituacaoDoDia
  horaEntrada?: string
  saidaAlmoco: string
  retornoAlmoco: string
  saida: string
  atrasoMin: number
  /**
   * The first punch of the day that strays from the fixed lunch, or null when none does.
   */
  almocoFora: { tipo: TipoDeBatida; min: number } | null
  previsto: { horaEntrada?: string; horaSaida?: string }
  /** Os instantes de todas as batidas de hoje, também as do turno que começou ontem. */
  batidas: number[]
}

export interface PresencaDaPessoa extends DiaDaPessoa, PostoDaPessoa {
  funcionarioId: string
  nome: string
  cargo?: string
  /**
   * Where the person counts now. When absent, they count at the posto of their line; when present
   * with a null postoId, they count at no posto and stay out of the summaries.
   */
  lugar?: LugarDaPessoa
}

export interface PresencaDoPosto extends ResumoDaPresenca, PostoDaPessoa {
  /** As lotadas nele: quem cobre noutro posto conta nesse, e continua na lista do seu. */
  pessoas: PresencaDaPessoa[]
  /**
   * The lines that count here now, including people covering from another posto. The summary,
   * emFalta and estado come from this list, not from pessoas.
   */
  contam: PresencaDaPessoa[]
  /** Quem já devia estar nele, e não está. */
  emFalta: PresencaDaPessoa[]
  /** Os lugares que agora não são de ninguém. */
  vagas: number
  /** Quantos lugares deviam ter alguém agora, e não têm. */
  lacuna: number
  /**
   * Open vagas weigh on this as missing people, although the faltando of the summary leaves them
   * out.
   */
  estado: EstadoDoPosto
}

export interface PresencaDoCliente extends ResumoDaPresenca {
  clienteId: string
  clienteNome: string
  postos: PresencaDoPosto[]
}

export interface PedidoDaPresenca {
  clientes: readonly { id: string; nome?: string }[]
  /** Sem os nomes deles, o resto continua a valer. */
  leituraDosClientes?: Andamento
  postos: readonly Posto[]
  funcionarios: readonly Pessoa[]
  escalas: readonly Lotacao[]
  pontos: Registros<Batida>
  ocorrencias: Registros<Ausencia>
  ajustes: Registros<AjusteDeFrequencia>
  /** Sem elas, quem está de férias aparece faltando. */
  ferias?: Registros<Ferias>
  /** De ontem e de hoje, como as vagas. Sem eles, só se sabe o que dizem a lotação e as batidas. */
  turnos?: readonly Turno[]
  vagas?: readonly ResumoDasVagas[]
  /** As que se começaram ontem e hoje. */
  rondas?: readonly RondaComecada[]
  hoje: Dia
  /**
   * The moment everything is measured against; the current time when omitted.
   */
  agora?: Date
  tolerancias?: Tolerancias
  calendario?: Parameters<typeof calendariosDosPostos>[1]
  pertenceEmpresa?: (empresaId: string | undefined) => boolean
  /** Se as vagas de um posto são de quem se vê. */
  postoNaEmpresa?: (registro: { postoId: string }) => boolean
  /** De quem chama de novo a cada batida: só se refaz o dia de quem mudou. */
  memoria?: MemoriaPorPessoa<DiaDaPessoa>
}

/** O almoço e a saída desta madrugada são do turno de ontem: ao lado da entrada de hoje, diriam que a pessoa já foi. */
function turnosComecadosHoje(batidas: readonly Batida[], hoje: Dia, jornada: JornadaDaFrequencia) {
  const turnos = turnosDaEscala(batidas, hoje.slice(0, 7), jornada).filter(({ dia }) => dia === hoje)
  // A shift made only of leftover marks from the night has no entry first. With shifts [lunch
  // return 01:00], [entry 19:00] the index is 1 and only the second is kept. If no shift opens
  // with an entry the index is -1, and Math.max keeps them all, so a day with a forgotten entry
  // still shows its marks.
  const primeiroComEntrada = turnos.findIndex(({ marks }) => ehEntrada(marks[0]!.tipo))
  return turnos.slice(Math.max(0, primeiroComEntrada))
}

/**
 * Stops at the first mark with a deviation, so a later one on the same day is not reported. Null
 * from desvioDoAlmocoFixo means there is nothing to report for that mark.
 */
function almocoForaDaHora(lotacao: Lotacao, batidas: readonly Batida[]): DiaDaPessoa['almocoFora'] {
  for (const { tipo, data } of batidas) {
    const min = desvioDoAlmocoFixo(lotacao, tipo, data)
    if (min !== null) return { tipo, min }
  }
  return null
}

/**
 * Splits the records by person once, up front, so that reading each line is a lookup rather than a
 * new scan of the whole lists. The function returned is meant to be called for many people.
 */
function leitorDoDia(pedido: PedidoDaPresenca): (pessoa: Pessoa, lotacao: Lotacao) => DiaDaPessoa {
  const { hoje, agora = new Date(), tolerancias, calendario, postos, memoria } = pedido
  const calendarios = calendariosDosPostos(postos, calendario)
  const pontos = separados(pedido.pontos)
  const ocorrencias = separados(pedido.ocorrencias)
  const ajustes = separados(pedido.ajustes)
  const ferias = separados(pedido.ferias ?? [])
  const escalas = separados(pedido.escalas)

  function ler(pessoa: Pessoa, lotacao: Lotacao): DiaDaPessoa {
    const { id } = pessoa
    // A linha é de um posto, mas o dia é o de todos em que a pessoa trabalha.
    const deHoje = lotacaoNoPeriodo(daPessoa(escalas, id), pessoa, { de: hoje, ate: hoje }, lotacao)
    const jornada = jornadaParaFrequencia(deHoje, pessoa)
    const turnos = turnosComecadosHoje(daPessoa(pontos, id), hoje, jornada)
    const marks = turnos.flatMap(turno => turno.marks)
    // Lunch and exit times come from the first shift kept; on a day with two shifts, the second
    // does not show in them. With no shift resumo is undefined, hence the optional chaining below.
    const [resumo] = resumirTurnos(turnos)
    const opcoes = {
      ...tolerancias,
      calendario: calendarios.vivido(lotacao.postoId, postosDoDia(daPessoa(escalas, id), pessoa)),
      ferias: periodosDeFeriasDe(daPessoa(ferias, id)),
    }
    // A status entered by hand for today goes to situacaoDeHoje together with the punches; if
    // there are several for the day, the first in the list is taken.
    const lancada = daPessoa(ajustes, id).find(({ data }) => data === hoje)?.status
    const { horaEntrada, horaSaida } = jornadaNaData(jornada, hoje)
    return {
      ...situacaoDeHoje({ batidas: marks, ausencias: daPessoa(ocorrencias, id), jornada, opcoes, lancada, agora }),
      saidaAlmoco: horaDoInstante(resumo?.saidaAlmoco),
      retornoAlmoco: horaDoInstante(resumo?.retornoAlmoco),
      saida: horaDoInstante(resumo?.saida),
      almocoFora: almocoForaDaHora(lotacao, marks),
      previsto: { horaEntrada, horaSaida },
      batidas: daPessoa(pontos, id)
        .filter(batida => !batida.desconsiderada && diaDaBatida(batida) === hoje)
        .map(instanteDaBatida),
    }
  }

  // Turned into text so that equal values compare equal even when the Date or the tolerancias
  // object was created anew.
  const deTodos = JSON.stringify([hoje, agora, tolerancias])
  return (pessoa, lotacao) => {
    const registros = [escalas, pontos, ocorrencias, ajustes, ferias].map(porPessoa => porPessoa.get(pessoa.id))
    // Whatever ler depends on has to be listed here; an input left out could let memoria hand back
    // a day worked out from older data. Only this person's records go in, so a punch by someone
    // else does not touch this entry.
    const entradas = [deTodos, calendario, postos, pessoa, lotacao, registros]
    // Without memoria the left side is undefined and the day is simply computed.
    return memoria?.(pessoa.id, entradas, () => ler(pessoa, lotacao)) ?? ler(pessoa, lotacao)
  }
}

/**
 * Resolves a postoId to the names shown. An unknown posto, or one without a client, still gets a
 * full set of labels, so its people stay in the result instead of vanishing.
 */
function leitorDosPostos(
  pedido: Pick<PedidoDaPresenca, 'postos' | 'clientes' | 'leituraDosClientes'>,
): (postoId: string) => PostoDaPessoa {
  const [postos, clientes] = [mapaPorId(pedido.postos), mapaPorId(pedido.clientes)]
  return postoId => {
    const posto = postos.get(postoId)
    const clienteId = posto?.clienteId ?? ''
    // Two different gaps: a posto with no client at all, and a client id whose name cannot be
    // found. For the second, seNaoVeio also receives how the reading of the clients went.
    const semNome = () =>
      clienteId ? seNaoVeio('clientes', 'Cliente removido', pedido.leituraDosClientes) : 'Sem cliente'
    return {
      clienteId,
      clienteNome: clientes.get(clienteId)?.nome || semNome(),
      postoId,
      postoNome: posto?.nome || 'Sem posto',
    }
  }
}

export function leitorDasLinhas(pedido: PedidoDaPresenca): (pessoa: Pessoa, lotacao: Lotacao) => PresencaDaPessoa {
  const [postoDe, diaDe] = [leitorDosPostos(pedido), leitorDoDia(pedido)]
  return (pessoa, lotacao) => ({
    funcionarioId: pessoa.id,
    nome: pessoa.nome,
    cargo: pessoa.cargo,
    ...postoDe(lotacao.postoId),
    ...diaDe(pessoa, lotacao),
  })
}

/** Uma linha por pessoa lotada, e por quem só hoje se escalou; e os lugares que não são de ninguém. */
function lerLugares(pedido: PedidoDaPresenca) {
  const { hoje, agora = new Date(), tolerancias = {}, turnos = [], vagas = [], pertenceEmpresa = () => true } = pedido
  const { postoNaEmpresa = () => true } = pedido
  const [pessoas, postos] = [mapaPorId(pedido.funcionarios), mapaPorId(pedido.postos)]
  const linhaDe = leitorDasLinhas(pedido)
  // Both tests must pass: active on the day itself, and belonging to an accepted company in the
  // month of that day, so "2025-03-09" is looked up as "2025-03".
  const seVe = (pessoa: Pessoa) => estaAtivaEm(pessoa, hoje) && pertenceEmpresa(empresaNoMes(pessoa, hoje.slice(0, 7)))
  const linhas = new Map<string, PresencaDaPessoa>()
  for (const lotacao of pedido.escalas) {
    const pessoa = pessoas.get(lotacao.funcionarioId)
    // The first active lotação of a visible person makes the line, so the order of escalas decides
    // the posto shown. Further ones are skipped here, but leitorDoDia still reads them all when
    // working out the day.
    if (lotacao.status !== 'Ativo' || !pessoa || linhas.has(pessoa.id) || !seVe(pessoa)) continue
    linhas.set(pessoa.id, linhaDe(pessoa, lotacao))
  }
  const [pontos, ocorrencias] = [separados(pedido.pontos), separados(pedido.ocorrencias)]
  const [ajustes, rondas] = [separados(pedido.ajustes), separados(pedido.rondas ?? [])]
  // Refusing today's shift counts as a recorded absence in faltaLancada below, beside the
  // occurrences and the adjustments.
  const recusaram = new Set(
    turnos.flatMap(({ funcionarioId, data, estado }) => (data === hoje && estado === 'recusado' ? funcionarioId : [])),
  )
  const lugares = lugaresDeAgora([...linhas.values()], {
    hoje,
    agora: +agora,
    toleranciaMin: toleranciasDoPonto({}, tolerancias).toleranciaMin,
    turnos,
    vagas: vagas.map(resumo => ({
      ...resumo,
      porPosto: resumo.porPosto.filter(posto => postos.has(posto.postoId) && postoNaEmpresa(posto)),
    })),
    batidasDe: id => daPessoa(pontos, id),
    rondasDe: id => daPessoa(rondas, id),
    faltaLancada: id =>
      ausenciasPorDia(daPessoa(ocorrencias, id)).has(hoje) ||
      daPessoa(ajustes, id).some(({ data, status }) => data === hoje && status === 'falta') ||
      recusaram.has(id),
    // Makes a line for someone who has a shift but no lotação line, by dressing the shift up as an
    // active Lotacao with its hours. Returns null for a person who is unknown or not visible. The
    // cast hides that only these fields are filled in.
    linhaSemLotacao({ id, funcionarioId, postoId, horario }) {
      const pessoa = pessoas.get(funcionarioId)
      if (!pessoa || !seVe(pessoa)) return null
      const { entrada: horaEntrada, saida: horaSaida } = horasDoTurno(horario)
      return linhaDe(pessoa, { id, funcionarioId, postoId, horaEntrada, horaSaida, status: 'Ativo' } as Lotacao)
    },
  })
  return { ...lugares, pessoas: lugares.pessoas.sort((a, b) => compararTexto(a.nome, b.nome)) }
}

function presencaDosPostos(pedido: PedidoDaPresenca, { pessoas, vagas }: ReturnType<typeof lerLugares>) {
  const postoDe = leitorDosPostos(pedido)
  const daLista = agruparPor(pessoas, ({ postoId }) => postoId)
  // Someone lotado in A and covering B is listed under A and counts under B. A lugar with null
  // postoId goes to a null group, which the ids below discard.
  const queContam = agruparPor(pessoas, ({ postoId, lugar }) => (lugar ? lugar.postoId : postoId))
  // The union of the three sources: a posto with nobody listed still appears if someone covers it
  // or it has open vagas.
  const ids = new Set([...daLista.keys(), ...[...queContam.keys()].filter(id => id !== null), ...vagas.keys()])
  return [...ids].map((postoId): PresencaDoPosto => {
    const contam = queContam.get(postoId) ?? []
    const resumo = resumoDaPresenca(contam)
    const emFalta = contam.filter(deixaVazio)
    // Open places add to the gap: 1 person missing and 2 vagas give a lacuna of 3. With someone
    // present the posto is then "incompleto", with nobody present "vazio".
    const abertas = vagas.get(postoId) ?? 0
    return {
      ...resumo,
      ...postoDe(postoId),
      pessoas: daLista.get(postoId) ?? [],
      contam,
      emFalta,
      vagas: abertas,
      lacuna: emFalta.length + abertas,
      estado: estadoDaPresencaNoPosto({ ...resumo, faltando: resumo.faltando + abertas }),
    }
  })
}

/**
 * Needs at least one posto, since the client's id and name are read from the first; groups built
 * from existing postos guarantee it. Summarising contam rather than pessoas counts a person who
 * covers elsewhere under the client being covered.
 */
const presencaDoCliente = (postos: PresencaDoPosto[]): PresencaDoCliente => ({
  ...resumoDaPresenca(postos.flatMap(({ contam }) => contam)),
  clienteId: postos[0]!.clienteId,
  clienteNome: postos[0]!.clienteNome,
  postos: postos.sort((a, b) => b.lacuna - a.lacuna || compararTexto(a.postoNome, b.postoNome)),
})

/**
 * The leading 0 matters for a posto whose gap is only vagas: without it, Math.max over an empty
 * list would give -Infinity.
 */
const maiorAtraso = ({ emFalta }: PresencaDoPosto): number => Math.max(0, ...emFalta.map(({ atrasoMin }) => atrasoMin))

/** Quem chegou, quem falta e que postos estão descobertos agora. */
export function presencaAoVivo(pedido: PedidoDaPresenca) {
  // Read once and shared, so the postos, the clients and the overall summary all rest on the same
  // lines and the same moment.
  const lugares = lerLugares(pedido)
  const { pessoas, completo } = lugares
  const postos = presencaDosPostos(pedido, lugares)
  return {
    geral: resumoDaPresenca(pessoas),
    clientes: [...agruparPor(postos, ({ clienteId }) => clienteId).values()]
      .map(presencaDoCliente)
      .sort((a, b) => compararTexto(a.clienteNome, b.clienteNome)),
    postos,
    pessoas,
    postosComLacuna: postos
      .filter(({ lacuna }) => lacuna > 0)
      .sort((a, b) => b.lacuna - a.lacuna || maiorAtraso(b) - maiorAtraso(a)),
    /** Veio toda a gente que devia, sabe-se disso, e nenhum lugar de hoje está em aberto, nem o desta noite. */
    completo,
  }
}

/**
 * Derived from the function, so a field added to its result reaches the type by itself.
 */
export type PresencaAoVivo = ReturnType<typeof presencaAoVivo>
