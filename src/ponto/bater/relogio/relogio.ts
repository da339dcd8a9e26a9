/*
 * Decides from one snapshot, `Relogio`, who may clock in on a device, who is missing and can be
 * covered, and where a beat is posted. Current coverage is worked out once per call in
 * `quemCobreAgora` and feeds the list of people, the refusal and the posting. An open shift that
 * began on this device is a separate way in, shared by the list and the refusal so that they
 * agree. Callers pass the instant, in milliseconds, and should use the same one for answers that
 * must match.
 */
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { turnoCobreOInstante } from '@/escalas/agenda/escalaDoDia'
import { diaDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { ondeBateu, turnoRecusado } from '../../batidas/ondeBateu'
import type { DispositivoPareado, NomeDoCliente, Ponto, TipoDeBatida } from '../../tipos'
import type { EscolhaDeCobertura, Recusa } from '../atendimento'
import {
  escalaNoAparelho,
  lotacaoNoAparelho,
  lotacoesAtivasDe,
  motivoDeNaoBater,
  postoDaBatida,
  postosAtendidos,
  quemBateNoAparelho,
} from '../postosDoRelogio'
import { turnoDeQuemBate } from '../turnoDeQuemBate'
import {
  coberturasDoRelogio,
  elegivelNaEmpresaToda,
  type Faltante,
  faltantesNosPostos,
  foraDosTurnosPublicados,
} from './coberturas'

/** Tudo o que o tablet tem para decidir quem bate, e onde a batida fica lançada. */
export interface Relogio {
  aparelho: DispositivoPareado
  /**
   * The `id` may be empty when the device has no client; `lancamentoDaBatida` turns an empty id or
   * name into null before posting.
   */
  cliente: { id: string; nome: string }
  clientes: readonly NomeDoCliente[]
  postos: readonly Posto[]
  /**
   * May hold inactive ones, so a person's are read through `lotacoesAtivasDe`.
   */
  escalas: readonly Lotacao[]
  /** Os publicados nos postos dele. */
  turnos: readonly Turno[]
  /** As últimas feitas nele. */
  batidasDoAparelho: readonly Ponto[]
  /** As últimas de cada pessoa dele, em qualquer lugar. */
  batidasDe: ReadonlyMap<string, readonly Ponto[]>
}

/**
 * Keeps the order of `postosAtendidos` and drops ids with no post loaded. The order matters: the
 * first is the fallback post of a beat.
 */
export const postosDoAparelho = (relogio: Pick<Relogio, 'aparelho' | 'postos'>): Posto[] =>
  postosAtendidos(relogio).flatMap(postoId => relogio.postos.find(({ id }) => id === postoId) ?? [])

/**
 * Someone missing from `batidasDe` counts as having no beats, and so as off duty.
 */
const emServico = ({ batidasDe, escalas }: Relogio, id: string, agora: number): boolean =>
  turnoDeQuemBate(batidasDe.get(id) ?? [], lotacoesAtivasDe(escalas, id), agora).feitos.size > 0

/** A cobertura de ontem vale até o plantão acabar: quem volta hoje diz de novo o que cobre, e a central fica sabendo. */
function quemCobreAgora(relogio: Relogio, agora: number): Map<string, string> {
  const hoje = diaNoFuso(agora)
  const ontem = somarDias(hoje, -1)
  // A beat without coverage has an undefined day, which matches neither date, so the filter below
  // drops it. Yesterday's 22:00 entry still holds at 08:00 today; yesterday's 08:00 entry does
  // not.
  const aindaVale = (dia: string | undefined, id: string) =>
    dia === hoje || (dia === ontem && emServico(relogio, id, agora))
  // Refused shifts pass the filter whatever their date. Without them the entry beat would stand
  // alone and go on admitting the person whose coverage was turned down.
  return coberturasDoRelogio({
    dispositivoId: relogio.aparelho.id,
    postosDoAparelho: new Set(postosAtendidos(relogio)),
    dias: [hoje, ontem],
    lotacoes: relogio.escalas,
    turnos: relogio.turnos.filter(
      turno => turnoRecusado(turno) || turnoCobreOInstante(turno, agora) || aindaVale(turno.data, turno.funcionarioId),
    ),
    batidasDeCobertura: relogio.batidasDoAparelho.filter(b => aindaVale(b.cobertura?.dia, b.funcionarioId)),
  })
}

/** Quem entrou neste relógio sai por ele, mude o RH o que mudar entretanto. Uma cobertura tem as regras dela. */
function acabaAquiOTurno(relogio: Relogio, id: string, agora: number): boolean {
  const { aparelho, escalas, batidasDe, batidasDoAparelho } = relogio
  // The device's own beats stand in only while the person has no entry in the map; an empty list
  // there is taken as the answer.
  const batidas = batidasDe.get(id) ?? batidasDoAparelho.filter(({ funcionarioId }) => funcionarioId === id)
  const { entrada } = turnoDeQuemBate(batidas, lotacoesAtivasDe(escalas, id), agora)
  return entrada?.dispositivoId === aparelho.id && !entrada.cobertura
}

export function quemBateAgora(relogio: Relogio, agora: number): Set<string> {
  const cobrindo = quemCobreAgora(relogio, agora).keys()
  const daqui = quemBateNoAparelho({ ...relogio, dispositivoId: relogio.aparelho.id, cobrindo })
  const recentes = new Set(relogio.batidasDoAparelho.map(({ funcionarioId }) => funcionarioId))
  // Same test as the first step of `recusaNoRelogio`. Change one and the other has to follow.
  return new Set([...daqui, ...[...recentes].filter(id => !daqui.has(id) && acabaAquiOTurno(relogio, id, agora))])
}

export const RELOGIO_ILEGIVEL =
  'O RELÓGIO DESTE APARELHO NÃO ESTÁ LEGÍVEL. A batida não foi registrada — chame o responsável para acertar a data e a hora do tablet.'

/** Nula para quem bate aqui. `semHora`: o relógio não sabe que dia é, nem quem hoje cobre, e pede primeiro que o acertem. */
export function recusaNoRelogio(
  relogio: Relogio,
  funcionarioId: string,
  agora: number,
  semHora = false,
): Recusa | null {
  // Has to come before the other rules: a reserved device or a changed lotação would otherwise
  // keep someone from closing a shift opened here.
  if (acabaAquiOTurno(relogio, funcionarioId, agora)) return null
  const { aparelho, escalas } = relogio
  const cobrindo = quemCobreAgora(relogio, agora).keys()
  const motivo = motivoDeNaoBater({ ...relogio, dispositivoId: aparelho.id, cobrindo, funcionarioId })
  if (!motivo) return null
  // Checked after `motivo`, so people who belong here still clock in when the date is unknown.
  // Only a refusal, which the wrong date may have caused, is replaced.
  if (semHora) return { semHora, podeCobrir: false, motivo: RELOGIO_ILEGIVEL }
  const deFora = elegivelNaEmpresaToda({ aparelho, lotacoes: escalas, funcionarioId, dia: diaNoFuso(agora) })
  // The reason from the company-wide check is shown only on a device open to the whole company.
  // There, Caio with a zeroed schedule hears about the schedule; elsewhere he hears that his
  // lotação is in another post.
  return { podeCobrir: deFora.ok, motivo: (aparelho.aceitaEmpresaToda && deFora.motivo) || motivo }
}

export function quemFaltaAgora(relogio: Relogio, quemCobre: string, agoraMs: number): Faltante[] {
  const hoje = diaNoFuso(agoraMs)
  // Two tests, because neither is enough: being on duty catches a night begun yesterday, and an
  // entry today catches someone who has already left.
  const jaBateu = ([id, batidas]: [string, readonly Ponto[]]) =>
    emServico(relogio, id, agoraMs) || batidas.some(b => b.tipo === 'Entrada' && diaDaBatida(b) === hoje)
  const jaBateram = new Set([...relogio.batidasDe].filter(jaBateu).map(([id]) => id))
  const { turnos, escalas: lotacao } = relogio
  return faltantesNosPostos({ postos: postosDoAparelho(relogio), agoraMs, turnos, lotacao, quemCobre, jaBateram })
}

interface BatidaNoRelogio {
  tipo?: TipoDeBatida
  /**
   * Its presence alone marks the beat as `foraDaEscala` and writes `cobertura` into it.
   */
  escolha?: EscolhaDeCobertura
  /** A do turno que a pessoa ainda não acabou. */
  entrada?: Ponto
}

/** Onde fica lançada a batida desta pessoa, e por que cerca ela passa. */
export function lancamentoDaBatida(
  relogio: Relogio,
  funcionarioId: string,
  agoraMs: number,
  { tipo = 'Entrada', escolha, entrada }: BatidaNoRelogio = {},
) {
  const { aparelho, escalas, postos, turnos } = relogio
  const atendidos = postosAtendidos(relogio)
  const daqui = lotacaoNoAparelho(escalas, funcionarioId, { postosIds: atendidos })
  // The lotação found may be in a post this device does not attend, so having one is not enough to
  // belong here.
  const ehDaqui = !!daqui && atendidos.includes(daqui.postoId)
  // An explicit choice comes first. Whoever belongs here is not looked up among those covering.
  const coberto = escolha?.postoId ?? (ehDaqui ? undefined : quemCobreAgora(relogio, agoraMs).get(funcionarioId))
  // The entry's post counts only without coverage and while the device still attends it.
  const doTurno = coberto || entrada?.cobertura ? undefined : atendidos.find(id => id === entrada?.postoId)
  const { postoId, clienteId, clienteNome } = postoDaBatida({
    ...relogio,
    postoDaEscala: ondeBateu(
      { tipo, ms: agoraMs, postoCoberto: coberto, entrada },
      { ...escalaNoAparelho(relogio, funcionarioId), postos: atendidos },
    ),
    lotacoesDaPessoa: lotacoesAtivasDe(escalas, funcionarioId).map(({ postoId }) => postoId),
    clienteDoAparelho: relogio.cliente,
  })
  const posto = postos.find(({ id }) => id === postoId) ?? postosDoAparelho(relogio)[0]
  // Looked up again for the final post, which may differ from the one in `daqui`.
  const lotacao = lotacaoNoAparelho(escalas, funcionarioId, { postosIds: posto && [posto.id] })
  // Caio, now in the loja, leaves through the portaria where he entered: he is not in its
  // published shifts, but must not be marked as outside them.
  const mudouDePosto = !!doTurno && !ehDaqui
  const foraDaEscala =
    !!escolha ||
    (!coberto && !mudouDePosto && foraDosTurnosPublicados(funcionarioId, posto, { agoraMs, turnos, lotacao: escalas }))
  // Only a default: `escolha` is spread after it below, so a `dia` of its own wins. An exit at
  // 08:00 on the 10th from a night entered on the 9th stays on the 9th.
  const diaDaCobertura = entrada?.cobertura?.dia ?? diaNoFuso(agoraMs)
  return {
    cerca: posto?.geo,
    cobrindo: !!coberto,
    emTransito: !coberto && lotacao?.pontoLivre === true,
    campos: {
      postoId: posto?.id ?? postoId,
      clienteId: clienteId || null,
      clienteNome: clienteNome || null,
      dispositivoId: aparelho.id,
      dispositivoNome: aparelho.nome ?? null,
      ...(foraDaEscala && { foraDaEscala }),
      ...(escolha && { cobertura: { origem: 'relogio' as const, dia: diaDaCobertura, ...escolha } }),
    },
  }
}
