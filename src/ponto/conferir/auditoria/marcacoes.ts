/*
 * Gives punches their labels, names and filters. The registration lists are first indexed by id
 * into one set of maps, and the lookups and the filter test take those maps along with the punch.
 * The classification and default rules are shared between display and filtering, so a punch is
 * found under the same label it shows.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { empresaDaBatida } from '../../afd/arquivosAfd'
import type { Ponto } from '../../tipos'
import type { QuadroDoPonto } from '../useQuadroDoPonto'

export const ROTULOS_DO_LOCAL = {
  'no-local': 'No local',
  fora: 'Fora do local',
  fraca: 'Leitura fraca ou em trânsito',
  'sem-gps': 'Sem sinal de GPS',
  'sem-cerca': 'Posto sem cerca',
} as const

export function classeDoSelo({
  geolocalizacao,
  foraDoLocal,
}: Pick<Ponto, 'geolocalizacao' | 'foraDoLocal'>): keyof typeof ROTULOS_DO_LOCAL {
  // The order matters: the foraDoLocal flag wins even over a 'GPS Validado' reading, so it has to
  // be tested before the favourable case.
  if (geolocalizacao === 'Fora do Raio' || foraDoLocal) return 'fora'
  if (geolocalizacao === 'GPS Validado') return 'no-local'
  if (geolocalizacao === 'GPS Impreciso' || geolocalizacao === 'Em Trânsito') return 'fraca'
  // No reading at all counts as a post without a fence; a text not recognised above ends up as
  // 'sem-gps'.
  return !geolocalizacao || geolocalizacao === 'Sem Cerca' ? 'sem-cerca' : 'sem-gps'
}

export const FORMAS_DA_BATIDA: ReadonlyMap<string, string> = new Map([
  ['facial', 'Pelo rosto'],
  ['gps', 'GPS'],
  ['manual', 'Manual'],
  ['importado', 'Importado'],
])

/**
 * An empty or absent method reads as 'manual', which is in the map. A miss therefore means metodo
 * has text, which is why the `!` holds, and an unknown method is shown as it was stored.
 */
export const formaDaBatida = ({ metodo }: Ponto): string => FORMAS_DA_BATIDA.get(metodo || 'manual') ?? metodo!

/**
 * Takes a fraction: 0.876 becomes "88%". The test is on the type, so a confidence of 0 still shows
 * "0%" instead of vanishing.
 */
export const textoDaConfianca = ({ confianca }: Ponto): string =>
  typeof confianca === 'number' ? `${Math.round(confianca * 100)}%` : ''

/** Com o que se dá nome ao que uma batida só traz pelo id. */
export interface Cadastros {
  pessoas: ReadonlyMap<string, Funcionario>
  lotacoes: ReadonlyMap<string, Lotacao>
  postos: ReadonlyMap<string, Posto>
  empresas: ReadonlyMap<string, Empresa>
}

export function cadastrosDe({ funcionarios, escalas, postos, empresas }: QuadroDoPonto, periodo: Periodo): Cadastros {
  const pessoas = mapaPorId(funcionarios)
  const lotacoes = new Map<string, Lotacao>()
  for (const [id, dela] of porPessoa(escalas)) {
    // Someone with allocations but no registration is still resolved, through a bare { id }. When
    // nothing applies to the period the person gets no entry, so readers of lotacoes must expect
    // undefined.
    const lotacao = lotacaoNoPeriodo(dela, pessoas.get(id) ?? { id }, periodo)
    if (lotacao) lotacoes.set(id, lotacao)
  }
  return { pessoas, lotacoes, postos: mapaPorId(postos), empresas: mapaPorId(empresas) }
}

/**
 * Uses `||` and not `??`, so that an empty registered name also falls back to the name carried by
 * the punch.
 */
export const quemBateu = ({ funcionarioId, funcionarioNome }: Ponto, { pessoas }: Cadastros): string =>
  pessoas.get(funcionarioId)?.nome || funcionarioNome || 'Colaborador'

export const postoDaMarcacao = ({ postoId }: Ponto, { postos }: Cadastros): string | undefined =>
  postos.get(postoId ?? '')?.nome

/**
 * The employer is worked out by the same call that passaNosFiltros makes, so the name shown and
 * the company filter agree.
 */
export const empregadorDaMarcacao = (ponto: Ponto, { pessoas, empresas }: Cadastros): Empresa | undefined =>
  empresas.get(empresaDaBatida(ponto, pessoas) ?? '')

/**
 * Stands for punches without a device in the aparelho filter, because the empty value is already
 * taken by "no filter".
 */
export const SEM_APARELHO = '__sem-aparelho'

/** "" não filtra. */
export const SEM_FILTROS = { empresa: '', pessoa: '', posto: '', tipo: '', forma: '', local: '', aparelho: '' }
export type FiltrosDaAuditoria = typeof SEM_FILTROS

const haFiltro = (filtros: FiltrosDaAuditoria) => Object.values(filtros).some(Boolean)

/** Onde não se achou nada: um filtro só se culpa se alguém o escolheu. */
export const ondeSeProcurou = (filtros: FiltrosDaAuditoria): string =>
  haFiltro(filtros) ? 'neste período e filtro' : 'neste período'

/** O período inteiro não tem nenhuma: não há o que filtrar. */
export const nadaParaFiltrar = (lidas: readonly Ponto[] | null, filtros: FiltrosDaAuditoria): boolean =>
  lidas?.length === 0 && !haFiltro(filtros)

/**
 * A blank filter lets its clause pass, and the chosen ones must all match. Defaults have to mirror
 * the display: a punch without metodo is found under 'manual', and one without dispositivoId under
 * SEM_APARELHO.
 */
export const passaNosFiltros = (ponto: Ponto, filtros: FiltrosDaAuditoria, { pessoas }: Cadastros): boolean =>
  (!filtros.empresa || passaNaEmpresa(empresaDaBatida(ponto, pessoas), filtros.empresa)) &&
  (!filtros.pessoa || ponto.funcionarioId === filtros.pessoa) &&
  (!filtros.posto || ponto.postoId === filtros.posto) &&
  (!filtros.tipo || mesmoTipo(ponto.tipo, filtros.tipo)) &&
  (!filtros.forma || (ponto.metodo || 'manual') === filtros.forma) &&
  (!filtros.local || classeDoSelo(ponto) === filtros.local) &&
  (!filtros.aparelho || (ponto.dispositivoId || SEM_APARELHO) === filtros.aparelho)
