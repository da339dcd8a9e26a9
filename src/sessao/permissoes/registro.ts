/*
 * Joins the screen definitions of each area into one list and derives from it, once at load, the
 * lookup tables that answer questions about menus and access. One path groups the definitions by
 * section and then by key, which gives labels, flags and default roles. The other crosses a
 * screen's collections with the roles that read them in COLECOES, which gives who receives its
 * data and how broad each role is. The tables build on one another from top to bottom, so each has
 * to stay below the ones it reads.
 */
import type { PapelBase } from '../tipos'
import { COLECOES } from './colecoes'
import type { Papel } from './papeis'
import { telasAfastamentos } from './telas/afastamentos'
import { telasAlmoxarifado } from './telas/almoxarifado'
import { telasAssinaturas } from './telas/assinaturas'
import { telasBeneficios } from './telas/beneficios'
import { telasCadastro } from './telas/cadastro'
import { telasCasca } from './telas/casca'
import { telasComunicacao } from './telas/comunicacao'
import { telasContador } from './telas/contador'
import { telasContasAPagar } from './telas/contasAPagar'
import { telasConvencoes } from './telas/convencoes'
import { telasDados } from './telas/dados'
import { type DefinicaoDeTela, type ItemDoMenu, secoes, type TelaDoSistema } from './telas/definicao'
import { telasDocumentos } from './telas/documentos'
import { telasEscalas } from './telas/escalas'
import { telasEsocial } from './telas/esocial'
import { telasEventos } from './telas/eventos'
import { telasFaturamento } from './telas/faturamento'
import { telasFolha } from './telas/folha'
import { telasFrota } from './telas/frota'
import { telasNoitesDeEvento } from './telas/noitesDeEvento'
import { telasPaineis } from './telas/paineis'
import { telasPedidosDeBeneficio } from './telas/pedidosDeBeneficio'
import { telasPlataforma } from './telas/plataforma'
import { telasPonto } from './telas/ponto'
import { telasPortal } from './telas/portal'
import { telasRelatoriosFinanceiros } from './telas/relatoriosFinanceiros'
import { telasRondas } from './telas/rondas'
import { telasServicosDeCampo } from './telas/servicosDeCampo'
import { telasVendas } from './telas/vendas'

// Dentro de uma seção do menu os itens saem nesta ordem.
const definicoes: readonly DefinicaoDeTela[] = [
  telasCasca,
  telasCadastro,
  telasPaineis,
  telasEscalas,
  telasPonto,
  telasFolha,
  telasPortal,
  telasConvencoes,
  telasAfastamentos,
  telasEsocial,
  telasPedidosDeBeneficio,
  telasBeneficios,
  telasRondas,
  telasServicosDeCampo,
  telasFrota,
  telasAlmoxarifado,
  telasVendas,
  telasFaturamento,
  telasContasAPagar,
  telasRelatoriosFinanceiros,
  telasEventos,
  telasNoitesDeEvento,
  telasAssinaturas,
  telasDocumentos,
  telasComunicacao,
  telasDados,
  telasContador,
  telasPlataforma,
].flat()

export interface SecaoDoMenu {
  id: string
  title?: string
  icon: string
  items: readonly ItemDoMenu[]
}

/**
 * Sections follow the order of secoes and keep an empty list when no definition points to them. In
 * 'pessoas', for instance, the four entries of telasCadastro come before the three of
 * telasEscalas. Items marked foraDoMenu are not filtered out here.
 */
export const secoesDoMenu: readonly SecaoDoMenu[] = secoes.map(secao => ({
  ...secao,
  items: definicoes
    .filter(d => d.secao === secao.id)
    .map(({ secao: _secao, colecoes: _colecoes, escondidaDe: _escondidaDe, ...item }) => item),
}))

/**
 * A key may be defined more than once, so it holds a list, in section order and never empty.
 */
const itensPorTela = new Map<string, ItemDoMenu[]>()
for (const item of secoesDoMenu.flatMap(s => s.items)) {
  const irmaos = itensPorTela.get(item.key)
  if (irmaos) irmaos.push(item)
  else itensPorTela.set(item.key, [item])
}
/** Os itens de menu que abrem cada tela. */
export const telasDoMenu: ReadonlyMap<string, readonly ItemDoMenu[]> = itensPorTela

export const telasDoSistema: Readonly<Record<string, TelaDoSistema>> = Object.fromEntries(
  [...telasDoMenu].map(([key, itens]) => {
    // When a key repeats, its first item speaks for the screen, so the earliest section in secoes
    // decides label and flags. The ! holds because a key enters the map together with its first
    // item.
    const { rotulo, somenteQuemLeDados, superAdminOnly, apenasComConcessao, abreComPendencia } = itens[0]!
    return [key, { rotulo, somenteQuemLeDados, superAdminOnly, apenasComConcessao, abreComPendencia }]
  }),
)

/**
 * The own-property test keeps a key such as 'toString' from returning something inherited from
 * Object.prototype.
 */
export const telaDoSistema = (key: string): TelaDoSistema | undefined =>
  Object.hasOwn(telasDoSistema, key) ? telasDoSistema[key] : undefined

/**
 * Union of the roles over the items that share a key; the roles in extras are not part of it.
 */
export const papeisPadraoDaTela: ReadonlyMap<string, ReadonlySet<string>> = new Map(
  [...telasDoMenu].map(([key, itens]) => [key, new Set(itens.flatMap(i => i.roles))]),
)

/** Quem recebe os dados de cada tela: os papéis que leem todas as coleções de que ela precisa. */
const papeisDosDadosDaTela: ReadonlyMap<string, readonly Papel[]> = new Map(
  definicoes.flatMap(({ key, colecoes }) => {
    // Intersects the reader lists: if one collection is read by A, B and C and another by B and C,
    // the result is B and C. A definition without collections gives no entry at all.
    const [primeira, ...outras] = (colecoes ?? []).map(c => COLECOES[c].leem)
    return primeira ? [[key, primeira.filter(papel => outras.every(o => o.includes(papel)))] as const] : []
  }),
)
/**
 * Null means that no collection was declared for the key, while an empty list means that no role
 * reads all of them.
 */
export const papeisQueRecebemOsDados = (key: string): readonly Papel[] | null => papeisDosDadosDaTela.get(key) ?? null

const amplitudes = new Map<string, number>()
// A role found in the reader lists of three screens ends with 3; one found in none has no entry
// and counts as 0.
for (const papeis of papeisDosDadosDaTela.values())
  for (const papel of papeis) amplitudes.set(papel, (amplitudes.get(papel) ?? 0) + 1)
/** De quantas telas o papel recebe os dados. */
export const amplitudeDoPapel = (papel: string): number => amplitudes.get(papel) ?? 0

/** Chave e papel de quem abre pelo endereço, mas não vê no menu. */
export const paresNegados: ReadonlySet<string> = new Set(
  definicoes.flatMap(d => (d.escondidaDe ?? []).map((papel: PapelBase) => `${d.key}:${papel}`)),
)
export const telasSoDoCliente: ReadonlySet<string> = new Set(
  definicoes.filter(d => d.secao === 'portal-cliente').map(d => d.key),
)

/**
 * Chaves que, concedidas, também abrem outra tela: quem recebe só uma aba do aplicativo de eventos entra nele e vê
 * aquela aba.
 */
export const telaQueAAbaAbre = (key: string): string | undefined =>
  key.startsWith('eventos-campo-') ? 'eventos-campo' : undefined
