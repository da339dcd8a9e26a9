/*
 * Works out who was on duty at a set of posts, and between which instants, for the periods the
 * client's portal shows. It reads in two rounds: the posts' allocations, shifts and movements
 * first, then everything about the people found there. The schedule gives the expected services
 * and the clock adds covers nobody scheduled. Services are then filtered by ownership and
 * replacement, trimmed of the hours the person was elsewhere, and labelled with a key and
 * accounts. The order matters, as each step works on what the previous one left.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { horaDoInstante, limitesDoPeriodo } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Ler } from '@/data/leituras/colecoes'
import { tudoOQueValeu } from '@/data/passado/passado'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { SEM_CARGO } from '@/escalas/agenda/efetivo'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import { idDoTurno } from '@/escalas/agenda/turno'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { buscasDoLivro } from '@/escalas/postos/buscasDoLivro'
import { saiuDoPosto } from '@/escalas/relatorios/livroDoPosto'
import type { Lotacao, MovimentoDoPosto, Posto, Turno } from '@/escalas/tipos'
import { provasDePresenca, provasQueValem } from '@/escalas/valendo/presenca'
import {
  diasDosTurnos,
  type PeriodoEmMs,
  type ServicoNoPosto,
  servicosNosPostos,
} from '@/escalas/valendo/servicosNosPostos'
import { turnoRecusado } from '@/ponto/batidas/ondeBateu'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { leituraDe } from '@/sessao/permissoes/ator'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { depoisDaSaida, enquantoCobre, foraDoPosto, horasDeQuemCobre, semOsTrechos } from '../horasNoPosto'
import { eraDoCliente } from './escopo'

/**
 * A stretch of duty ready for the portal. The same person keeps one chave across all their shifts
 * at a post, and callers rely on that to merge or group shifts. uids is empty when no account is
 * linked to the person.
 */
export interface ServicoComContas extends ServicoNoPosto {
  /** Distingue duas pessoas do mesmo nome, sem dizer quem são. */
  chave: string
  /** As contas com que a pessoa entra no aplicativo. */
  uids: string[]
}

/**
 * Joins post and person into one key, as in 'p1|f1', so that allocations, movements and services
 * can be matched with each other.
 */
const doPar = ({ postoId, funcionarioId }: Pick<Lotacao, 'postoId' | 'funcionarioId'>) => `${postoId}|${funcionarioId}`

/** Quem saiu de um posto no período, com a escala que tinha nele: as horas de antes continuam a ser do cliente. */
async function lotacoesDeQuemSaiu(
  ler: Ler,
  doPosto: readonly Lotacao[],
  movimentos: readonly MovimentoDoPosto[],
): Promise<Lotacao[]> {
  // Someone who left and came back has an allocation in force again, and must not be added a
  // second time as having left.
  const estao = new Set(doPosto.filter(lotacaoEmVigor).map(doPar))
  // Keyed by pair, so several departures of the same person from the same post give a single
  // entry.
  const sairam = new Map(
    movimentos
      .filter(movimento => saiuDoPosto(movimento) && !estao.has(doPar(movimento)))
      .map(movimento => [doPar(movimento), movimento]),
  )
  if (!sairam.size) return []
  const pessoas = [...new Set([...sairam.values()].map(({ funcionarioId }) => funcionarioId))]
  // All the allocations of these people are read, whatever the post, because the one they had here
  // may since have moved to another post.
  const delas = agruparPor(await ler('escalas', ['funcionarioId', 'in', pessoas]), l => l.funcionarioId)
  return [...sairam.values()].flatMap(({ postoId, funcionarioId }) => {
    const lotacoes = delas.get(funcionarioId) ?? []
    // The best evidence is tried first: an allocation still recorded at this post, then one whose
    // history includes it, and last any in force, whose schedule stands in for the lost one.
    const era =
      lotacoes.find(lotacao => lotacao.postoId === postoId) ??
      lotacoes.find(lotacao => tudoOQueValeu(lotacao, 'postoId').includes(postoId)) ??
      lotacoes.find(lotacaoEmVigor)
    // The copy is given this post and an active status so that the schedule is worked out as if
    // the person were still there. With no allocation at all, no hours can be derived and the
    // person is left out.
    return era ? { ...era, postoId, status: 'Ativo' as const } : []
  })
}

/**
 * Finds the clock records of one person. It answers with an empty list for whoever has none, so
 * callers need no check for that.
 */
type BatidasDe = (funcionarioId: string) => readonly Ponto[]

/** Quem foi cobrir outro posto sem que ninguém o escalasse: só o relógio de lá o soube. */
const coberturasDoRelogio = (turnos: readonly Turno[], batidasDe: BatidasDe) =>
  turnos
    .filter(turno => turno.coberturaDoRelogio && !turnoRecusado(turno))
    .flatMap((turno): ServicoNoPosto[] => {
      // Without hours from horasDeQuemCobre the cover yields no service. daEscala is false because
      // no allocation backs it, which later spares it the trimming by post movements.
      const { postoId, data: dia, funcionarioId, funcionarioNome: nome = 'Colaborador', funcao } = turno
      const horas = horasDeQuemCobre(turno, batidasDe(funcionarioId))
      return horas ? [{ postoId, dia, funcionarioId, nome, papel: funcao || SEM_CARGO, daEscala: false, ...horas }] : []
    })

/**
 * Uses the same id as a shift, so a service can be compared directly with shifts and with the
 * people they cover.
 */
const idDoServico = ({ postoId, dia, funcionarioId }: ServicoNoPosto) => idDoTurno(postoId, dia, funcionarioId)

/** Outra pessoa foi posta no lugar dela, e nada diz que veio: a ausência pode ainda não se ter lançado. */
function quemTemOutroNoLugar(turnos: readonly Turno[], batidasDe: BatidasDe, ajustes: readonly AjusteDeFrequencia[]) {
  // Holds the ids of those replaced, not of their replacements: if B covers A at p1, the entry is
  // for A at p1 on that day. A refused shift replaces nobody.
  const cobertas = new Set(
    turnos
      .filter(turno => !turnoRecusado(turno))
      .flatMap(({ cobre, postoId, data }) =>
        cobre?.funcionarioId ? idDoTurno(postoId, data, cobre.funcionarioId) : [],
      ),
  )
  // Looks for proof that the person came, in their own shift, clock records and attendance
  // adjustments. They may have no shift of their own that day, and then the post, the day and the
  // service's hours are all there is to judge by.
  function veio({ funcionarioId, postoId, dia: data, deMs, ateMs }: ServicoNoPosto) {
    const seu = turnos.find(t => t.funcionarioId === funcionarioId && t.postoId === postoId && t.data === data)
    const horario = [deMs, ateMs].map(horaDoInstante).join('–')
    const provas = provasDePresenca(
      { ...seu, postoId, data, horario },
      { batidas: batidasDe(funcionarioId), ajustes: ajustes.filter(um => um.funcionarioId === funcionarioId) },
    )
    return provasQueValem('agenda', provas).length > 0
  }
  // Both conditions are needed: someone who was replaced but still turned up keeps their service.
  return (servico: ServicoNoPosto): boolean => cobertas.has(idDoServico(servico)) && !veio(servico)
}

/** Os turnos dos dias em que cada posto era do cliente. */
export async function turnosDosPostos(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  clienteId: string,
  postos: readonly Posto[],
  periodo: PeriodoEmMs,
): Promise<ServicoComContas[]> {
  if (!postos.length) return []
  const ler = leitorDoAmbiente(banco, ator.orgId)
  const dias = diasDosTurnos(periodo)
  // Shifts are searched by day, but clock records by instant, so the same days are also needed as
  // limits in time.
  const instantes = limitesDoPeriodo(dias)
  const noPeriodo: Filtro[] = [
    ['data', '>=', dias.de],
    ['data', '<=', dias.ate],
  ]
  const nosPostos: Filtro = ['postoId', 'in', postos.map(({ id }) => id)]
  // Num posto pode haver gente de várias empresas, e nem toda a equipe cuida de todas.
  const [deHoje, daqui, ...livro] = await Promise.all([
    ler('escalas', nosPostos, ...leituraDe('escalas').linhas(ator)),
    ler('turnos', nosPostos, ...noPeriodo, ...leituraDe('turnos').linhas(ator)),
    ...buscasDoLivro(dias.de).map(desde =>
      ler('postos_movimentos', nosPostos, desde, ...leituraDe('postos_movimentos').linhas(ator)),
    ),
  ])
  // The movements come from more than one search and may repeat, so they are merged by id.
  const movimentos = [...mapaPorId(livro.flat()).values()]
  const emVigor = deHoje.filter(lotacaoEmVigor)
  const lotacoes = [...emVigor, ...(await lotacoesDeQuemSaiu(ler, deHoje, movimentos))]
  // People with a shift here but no allocation count too, such as someone sent for a single day.
  const pessoas = [...new Set([...lotacoes, ...daqui].map(({ funcionarioId }) => funcionarioId))]
  if (!pessoas.length) return []
  const delas: Filtro = ['funcionarioId', 'in', pessoas]
  const buscas = buscasDoPonto(dias)
  // Shifts are read again, now by person and at any post, because covering elsewhere takes hours
  // away from the service here.
  const [dasPessoas, funcionarios, lancadas, ferias, contas, batidas, ajustes, config] = await Promise.all([
    ler('turnos', delas, ...noPeriodo),
    ler('funcionarios_quadro', [CAMPO_ID, 'in', pessoas]),
    ler('ocorrencias', delas, ...buscas.ocorrencias.filtros),
    ler('ferias', delas, ...buscas.ferias.filtros),
    ler<PerfilDeUsuario & { id: string }>('usuarios', delas),
    ler('pontos', delas, ['data', '>=', instantes.de], ['data', '<=', instantes.ate]),
    ler<AjusteDeFrequencia>('frequencia_ajustes', delas, ...buscas.ajustes.filtros),
    banco.ler<FeriadosDoAmbiente>(`orgs/${ator.orgId}/config/dp`),
  ])
  // A shift at these posts can come in both readings, and merging by id keeps it from counting
  // twice.
  const turnos = [...mapaPorId([...daqui, ...dasPessoas]).values()]
  const ocorrencias = [...lancadas, ...ausenciasDaFrequencia(ajustes)]
  const registros = { postos, lotacoes, turnos, funcionarios, ocorrencias, ferias, config }
  // Built from emVigor and not from lotacoes: those who left were given an active copy above, and
  // counting it would make them look still allocated.
  const lotadas = agruparPor(emVigor, doPar)
  const doLivro = agruparPor(movimentos, doPar)
  const porPessoa = agruparPor(batidas, ({ funcionarioId }) => funcionarioId)
  const batidasDe: BatidasDe = id => porPessoa.get(id) ?? []
  const coberturas = coberturasDoRelogio(turnos, batidasDe)
  const coberturasDe = agruparPor(coberturas, ({ funcionarioId }) => funcionarioId)
  // When the clock reveals a cover with the same post, day and person as a scheduled service, the
  // cover's hours replace the scheduled ones.
  const peloRelogio = new Set(coberturas.map(idDoServico))
  const temOutroNoLugar = quemTemOutroNoLugar(turnos, batidasDe, ajustes)
  const postoDe = mapaPorId(postos)
  // Covers at other posts fall in the first filter, having already served to trim hours through
  // coberturasDe. Ownership is judged by the day of each service, so a post that changed client is
  // split between the two.
  return [...servicosNosPostos(registros, periodo).filter(s => !peloRelogio.has(idDoServico(s))), ...coberturas]
    .filter(({ postoId, dia }) => postoDe.has(postoId) && eraDoCliente(postoDe.get(postoId)!, clienteId, dia))
    .filter(servico => !temOutroNoLugar(servico))
    .flatMap(servico => {
      const par = doPar(servico)
      const dela = batidasDe(servico.funcionarioId)
      // Takes out the time away from the post, the time spent covering another, and what follows
      // the clocked departure. What remains may be several pieces or none, so the period is
      // checked only afterwards: in a period starting at 16:00, a piece from 08:00 to 16:00 is
      // dropped because its end must be later than the start.
      return semOsTrechos(servico, [
        ...(servico.daEscala ? foraDoPosto(servico, doLivro.get(par) ?? [], lotadas.get(par)?.length ?? 0) : []),
        ...enquantoCobre(servico, coberturasDe.get(servico.funcionarioId) ?? [], dela),
        ...depoisDaSaida(servico, dela),
      ])
    })
    .filter(({ deMs, ateMs }) => deMs < periodo.ateMs && ateMs > periodo.deMs)
    .map(servico => ({
      ...servico,
      chave: resumoDe(`${ator.orgId}/${servico.postoId}/${servico.funcionarioId}`).slice(0, 16),
      uids: contas.filter(conta => conta.funcionarioId === servico.funcionarioId).map(({ id }) => id),
    }))
}
