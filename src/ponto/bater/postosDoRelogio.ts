import { hoje } from '@/data/calendario/fuso'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { EscalaDaPessoa } from '../batidas/ondeBateu'
import type { DispositivoPareado, NomeDoCliente } from '../tipos'

type PostosGuardados = Pick<DispositivoPareado, 'postoId' | 'postosIds'>
type Aparelho = PostosGuardados & Pick<DispositivoPareado, 'clienteId'>

const semVaziosNemRepetidos = (ids: readonly (string | null | undefined)[]): string[] => [
  ...new Set(ids.flatMap(id => id?.trim() || [])),
]

/** Os postos que o relógio atende, com o principal na frente. Nenhum quer dizer todos os do cliente. */
export const postosDoRelogio = (relogio: PostosGuardados | null | undefined): string[] =>
  semVaziosNemRepetidos([relogio?.postoId, ...(relogio?.postosIds ?? [])])

/** A forma em que os postos de um relógio se guardam: os dois campos, sempre juntos. */
export function normalizarPostos(ids: readonly string[]): Required<PostosGuardados> {
  const postosIds = semVaziosNemRepetidos(ids)
  return { postoId: postosIds[0] ?? null, postosIds }
}

const temVariosPostos = (relogio: PostosGuardados | null | undefined): boolean =>
  semVaziosNemRepetidos(relogio?.postosIds ?? []).length > 0

export function aparelhoAtendePosto(relogio: Aparelho | null, postoId: string, clienteId?: string | null): boolean {
  const postos = postosDoRelogio(relogio)
  return postos.length ? postos.includes(postoId) : !!clienteId && clienteId === relogio?.clienteId
}

export interface RelogioEEquipe {
  aparelho: Aparelho | null
  dispositivoId: string
  clienteIdDoAparelho?: string | null
  postos: readonly Posto[]
  escalas: readonly Lotacao[]
  /** Quem cobre um posto deste relógio sem ser lotado nele. */
  cobrindo?: Iterable<string>
}

export const SEM_LOTACAO_ATIVA = 'Você não tem lotação ativa em nenhum posto. Fale com o RH.'

/** Já se registrou que sai do posto, e ainda faz nele o turno de hoje. */
export const noUltimoDia = ({ alteracaoDaEscala }: Lotacao): boolean =>
  !!alteracaoDaEscala?.encerradaEm && alteracaoDaEscala.encerradaEm > hoje()

const ativa = (lotacao: Lotacao): boolean => lotacao.status === 'Ativo' || noUltimoDia(lotacao)

export const lotacoesAtivasDe = (escalas: readonly Lotacao[], funcionarioId: string): Lotacao[] =>
  escalas.filter(lotacao => lotacao.funcionarioId === funcionarioId && ativa(lotacao))

export const escalaNoAparelho = (
  { escalas, turnos }: { escalas: readonly Lotacao[]; turnos: readonly Turno[] },
  funcionarioId: string,
): EscalaDaPessoa => ({
  lotacoes: lotacoesAtivasDe(escalas, funcionarioId),
  turnos: turnos.filter(turno => turno.funcionarioId === funcionarioId),
})

const reservasDe = ({ escalas, dispositivoId }: RelogioEEquipe): Lotacao[] =>
  escalas.filter(lotacao => ativa(lotacao) && lotacao.dispositivosPermitidos?.includes(dispositivoId))

/** Os ids dos postos, também no relógio que atende todos os do cliente. */
export function postosAtendidos({
  aparelho,
  clienteIdDoAparelho = aparelho?.clienteId,
  postos,
}: Pick<RelogioEEquipe, 'aparelho' | 'clienteIdDoAparelho' | 'postos'>): string[] {
  const proprios = postosDoRelogio(aparelho)
  if (proprios.length || !clienteIdDoAparelho) return proprios
  return postos.filter(({ clienteId }) => clienteId === clienteIdDoAparelho).map(({ id }) => id)
}

/** Reservado por alguém, o relógio é só de quem o reservou: nem a equipe do posto bate nele, nem quem vem cobrir. */
export function quemBateNoAparelho(relogio: RelogioEEquipe): Set<string> {
  const reservas = reservasDe(relogio)
  if (reservas.length) return new Set(reservas.map(({ funcionarioId }) => funcionarioId))
  const atendidos = new Set(postosAtendidos(relogio))
  const equipe = relogio.escalas.filter(l => ativa(l) && !l.dispositivosPermitidos?.length && atendidos.has(l.postoId))
  return new Set([...equipe.map(({ funcionarioId }) => funcionarioId), ...(relogio.cobrindo ?? [])])
}

/** Nulo para quem pode bater. */
export function motivoDeNaoBater({ funcionarioId, ...relogio }: RelogioEEquipe & { funcionarioId: string }) {
  if (quemBateNoAparelho(relogio).has(funcionarioId)) return null
  const lotacoes = lotacoesAtivasDe(relogio.escalas, funcionarioId)
  if (!lotacoes.length) return SEM_LOTACAO_ATIVA
  if (lotacoes.some(({ dispositivosPermitidos }) => dispositivosPermitidos?.length))
    return 'Sua lotação só permite bater em outro aparelho, escolhido na sua ficha ("Onde pode bater ponto").'
  if (reservasDe(relogio).length) return 'Este aparelho está reservado a outra pessoa na escala.'
  const nomes = lotacoes.map(({ postoId }) => relogio.postos.find(({ id }) => id === postoId)?.nome || 'outro posto')
  return `Sua lotação é em ${[...new Set(nomes)].join(', ')}, e este relógio não atende esse posto. Fale com o RH.`
}

export function lotacaoNoAparelho(
  escalas: readonly Lotacao[],
  funcionarioId: string,
  relogio: PostosGuardados | null,
): Lotacao | undefined {
  const lotacoes = lotacoesAtivasDe(escalas, funcionarioId)
  const postos = postosDoRelogio(relogio)
  return lotacoes.find(({ postoId }) => postos.includes(postoId)) ?? lotacoes[0]
}

interface OndeSeBate {
  aparelho: PostosGuardados | null
  /** O posto do turno da pessoa, ou o que ela disse que cobre. */
  postoDaEscala?: string | null
  /** Os postos das lotações ativas dela. */
  lotacoesDaPessoa: readonly string[]
  clienteDoAparelho: { id: string; nome: string }
  postos: readonly (Pick<Posto, 'id' | 'clienteId'> & { clienteNome?: string })[]
  clientes: readonly NomeDoCliente[]
}

/** A que posto e a que cliente a batida fica lançada: um relógio dividido entre dois clientes lança ao do posto. */
export function postoDaBatida({ aparelho, clienteDoAparelho, postos, clientes, ...pessoa }: OndeSeBate) {
  const doRelogio = postosDoRelogio(aparelho)
  const postoId =
    pessoa.postoDaEscala || pessoa.lotacoesDaPessoa.find(id => doRelogio.includes(id)) || doRelogio[0] || null
  const posto = postos.find(({ id }) => id === postoId && doRelogio.includes(id))
  if (!temVariosPostos(aparelho) || !posto?.clienteId || posto.clienteId === clienteDoAparelho.id)
    return { postoId, clienteId: clienteDoAparelho.id, clienteNome: clienteDoAparelho.nome }
  const cliente = clientes.find(({ id }) => id === posto.clienteId)
  const clienteNome = (cliente?.nome || cliente?.razaoSocial || posto.clienteNome || '').trim()
  return { postoId, clienteId: posto.clienteId, clienteNome }
}
