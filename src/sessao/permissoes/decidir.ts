/*
 * Answers which screens a person may open, which menu items they see and which actions they may
 * take, from base role, extra roles and personal grants. For screens, olharDe prepares the
 * person's data, decidir applies the shared rules, and an undefined result hands over to the role
 * defaults. For actions, podeFazer sends special ones to podeAcaoEspecial and settles general ones
 * from the grant map. Company defaults are module state set through definirPadroesDoAmbiente and
 * read at each call.
 */
import type { Permissoes } from '../tipos'
import {
  ACAO_SO_POR_CONCESSAO,
  acoesQueAEmpresaAjusta,
  ehAcaoEspecial,
  papeisPadraoDasAcoes,
  rotulosDasAcoesDeEstoque,
  temAcaoGeral,
} from './acoes'
import { extraValeParaOPapel, papeisDaEquipe } from './papeis'
import {
  papeisPadraoDaTela,
  papeisQueRecebemOsDados,
  paresNegados,
  telaDoSistema,
  telaQueAAbaAbre,
  telasDoMenu,
  telasSoDoCliente,
} from './registro'
import { vistaCompletaDoSuporte } from './suporte'
import type { ItemDoMenu, TelaDoSistema } from './telas/definicao'

type PapelDito = string | null | undefined
type PermissoesDitas = Permissoes | null | undefined
type Acoes = Readonly<Record<string, unknown>> | null | undefined

// ---- Telas

/** Se a tela abriria vazia: o banco não entrega os dados dela a este papel nem aos extras que valem para ele. */
export function semDadosParaOPapel(role: PapelDito, key: string, extras: readonly string[] = []): boolean {
  const recebem: readonly string[] | null = papeisQueRecebemOsDados(key)
  // With no role or no list of receiving roles there is nothing to compare, so no objection is
  // raised.
  if (!role || !recebem) return false
  return !recebem.includes(role) && !extras.some(e => recebem.includes(e) && extraValeParaOPapel(e, role))
}

/**
 * The person's data as the screen checks read it. An empty concedidas means that no list applies
 * and the role decides, so an empty modulos behaves like a missing one.
 */
interface Olhar {
  papel: PapelDito
  isSuperAdmin: boolean
  concedidas: ReadonlySet<string>
  extras: readonly string[]
}

function olharDe(role: PapelDito, permissoes: PermissoesDitas, isSuperAdmin: boolean): Olhar {
  const concedidas = new Set(permissoes?.modulos)
  // A granted tab also needs the application that hosts it, so that one joins the set; its other
  // tabs do not.
  for (const key of permissoes?.modulos ?? []) {
    const aberta = telaQueAAbaAbre(key)
    if (aberta) concedidas.add(aberta)
  }
  // A equipe da plataforma não tem perfil no ambiente que atende: lá ela vê o que um Admin vê.
  const papel = role || (isSuperAdmin ? 'Admin' : role)
  return { papel, isSuperAdmin, concedidas, extras: permissoes?.papeisExtras ?? [] }
}

/**
 * An extra role can match either the item's extras or its base roles, but only if it is valid for
 * the person's base role.
 */
const abrePorExtra = ({ papel, extras }: Olhar, item: ItemDoMenu): boolean =>
  extras.some(
    e =>
      extraValeParaOPapel(e, papel) &&
      ((item.extras as readonly string[] | undefined)?.includes(e) || (item.roles as readonly string[]).includes(e)),
  )
const listado = (papel: PapelDito, item: ItemDoMenu): boolean => (item.roles as readonly PapelDito[]).includes(papel)

/** O que tela e item de menu têm em comum; `undefined` quando quem decide é o padrão do papel. */
function decidir(olhar: Olhar, key: string, marcas: TelaDoSistema | undefined, antes: () => boolean | undefined) {
  // The order matters. The data and platform checks come first so that no grant or Admin role can
  // override them; antes comes before the Admin shortcut so that the menu can hide items from an
  // Admin; the shortcut comes before the list, so a list never narrows an Admin.
  const { papel, isSuperAdmin, concedidas, extras } = olhar
  if (marcas?.somenteQuemLeDados && !isSuperAdmin && semDadosParaOPapel(papel, key, extras)) return false
  if (marcas?.superAdminOnly && !vistaCompletaDoSuporte(isSuperAdmin)) return false
  const decidido = antes()
  if (decidido !== undefined) return decidido
  if (papel === 'Admin') return true
  // Without this check, a person with no list would fall through to the role default and could
  // open a grant-only screen.
  if (marcas?.apenasComConcessao && !isSuperAdmin && !concedidas.has(key)) return false
  return concedidas.size ? concedidas.has(key) : undefined
}

const paraTodaEquipe = (papel: PapelDito, item: ItemDoMenu): boolean =>
  !!item.todaEquipe && (papel === 'Admin' || listado(papel, item))

/** Prepara a pergunta uma vez para muitas telas da mesma pessoa. */
export function abridorDeTelas(
  role: PapelDito,
  permissoes?: PermissoesDitas,
  isSuperAdmin = false,
): (key: string) => boolean {
  const olhar = olharDe(role, permissoes, isSuperAdmin)
  const { papel } = olhar
  return key => {
    // An unregistered key has no items and so no role default: it opens for an Admin or through a
    // granted list.
    const itens = telasDoMenu.get(key) ?? []
    // False from decidir is final, since ?? moves on only for undefined. The callback therefore
    // turns "no team item" into undefined; a plain false would refuse the screen before the Admin
    // and list rules ran.
    return (
      decidir(olhar, key, telaDoSistema(key), () => itens.some(i => paraTodaEquipe(papel, i)) || undefined) ??
      ((!!papel && !!papeisPadraoDaTela.get(key)?.has(papel)) || itens.some(i => abrePorExtra(olhar, i)))
    )
  }
}

export const podeAbrir = (role: PapelDito, key: string, permissoes?: PermissoesDitas, isSuperAdmin = false): boolean =>
  abridorDeTelas(role, permissoes, isSuperAdmin)(key)

/** Mais estreito que `podeAbrir`: uma tela fora do menu ainda abre pelo endereço. */
export function itemVisivel(
  item: ItemDoMenu,
  role: PapelDito,
  permissoes?: PermissoesDitas,
  isSuperAdmin = false,
): boolean {
  const olhar = olharDe(role, permissoes, isSuperAdmin)
  const { papel } = olhar
  // Two reasons to leave an item out: its key:role pair is denied and the item does not itself
  // list the role, or it is a client-only item and the person is not a client.
  const naoCabeNoMenu = () =>
    (!listado(papel, item) && paresNegados.has(`${item.key}:${papel}`)) ||
    (papel !== 'Cliente' && item.roles.every(r => r === 'Cliente') && telasSoDoCliente.has(item.key))
  return (
    decidir(olhar, item.key, item, () => (paraTodaEquipe(papel, item) ? true : naoCabeNoMenu() ? false : undefined)) ??
    (listado(papel, item) || abrePorExtra(olhar, item))
  )
}

// ---- Ações

let padroesDoAmbiente: Acoes = null

/** Papéis que a empresa pôs no lugar dos padrões de algumas ações. */
export function definirPadroesDoAmbiente(padroes: unknown): void {
  // The copy keeps later key changes on the caller's object from altering the defaults. Null,
  // arrays and non-objects restore the built-in ones.
  padroesDoAmbiente = typeof padroes === 'object' && padroes !== null && !Array.isArray(padroes) ? { ...padroes } : null
}

const ehListaDeTextos = (v: unknown): v is string[] => Array.isArray(v) && v.every(t => typeof t === 'string')
/**
 * Reads own keys only, so an inherited name such as "constructor" never counts as a grant.
 */
const valorDe = (mapa: Acoes, chave: string): unknown => (mapa && Object.hasOwn(mapa, chave) ? mapa[chave] : undefined)

/**
 * The default parameter is evaluated at each call, so it follows the latest company settings; an
 * explicit null bypasses them and gives the built-in roles.
 */
export function papeisPadraoDaAcao(chave: string, padroes: Acoes = padroesDoAmbiente): readonly string[] {
  const daEmpresa = acoesQueAEmpresaAjusta.has(chave) ? valorDe(padroes, chave) : undefined
  // Um ajuste malformado fecha a ação em vez de reabri-la a quem a empresa pode ter tirado.
  if (daEmpresa !== undefined) return ehListaDeTextos(daEmpresa) ? daEmpresa : []
  return ehAcaoEspecial(chave) ? papeisPadraoDasAcoes[chave] : []
}

/**
 * Looks at role defaults alone, without personal or group grants; Admin passes even when the
 * action's list omits it.
 */
export const papeisPodemPorPadrao = (papeis: readonly string[], chave = 'frotaReceber'): boolean =>
  papeis.includes('Admin') || papeisPadraoDaAcao(chave).some(p => papeis.includes(p))

/**
 * Null means that nobody decided and the role default may apply, while "invalido" must stay
 * distinct from it so that callers can refuse.
 */
export function decisaoExplicita(chave: string, proprias: Acoes, doGrupo?: Acoes): boolean | null | 'invalido' {
  const propria = valorDe(proprias, chave)
  if (typeof propria === 'boolean') return propria
  const grupo = valorDe(doGrupo, chave)
  if (typeof grupo === 'boolean') return grupo
  return grupo === undefined || grupo === null ? null : 'invalido'
}

/**
 * papeis must include the base role, because the default check looks only there. A missing ativo
 * counts as active, and missing padroesDoAmbiente falls back to the module's settings.
 */
export interface ContextoDaAcao {
  ativo?: boolean
  papelBase: PapelDito
  papeis: readonly string[]
  proprias?: Acoes
  doGrupo?: Acoes
  padroesDoAmbiente?: Acoes
}

export function podeAcaoEspecial(chave: string, contexto: ContextoDaAcao): boolean {
  const { ativo, papelBase, papeis, proprias, doGrupo, padroesDoAmbiente: padroes } = contexto
  if (ativo === false || !papelBase || papelBase === 'Cliente') return false
  // Admin returns before any decision is read, so an explicit false does not remove a special
  // action from that role.
  if (papelBase === 'Admin') return true
  const decisao = decisaoExplicita(chave, proprias, doGrupo)
  return decisao === true || (decisao === null && papeisPadraoDaAcao(chave, padroes).some(p => papeis.includes(p)))
}

const daEquipe: ReadonlySet<string> = new Set(papeisDaEquipe)

export function podeFazer(role: PapelDito, chave: string, permissoes?: PermissoesDitas): boolean {
  if (!role) return false
  const acoes = permissoes?.acoes
  if (ehAcaoEspecial(chave))
    return podeAcaoEspecial(chave, {
      papelBase: role,
      papeis: [role, ...(permissoes?.papeisExtras ?? [])],
      proprias: acoes,
    })
  // Only a literal true grants; "sim" or 1 does not.
  const concedida = valorDe(acoes, chave) === true
  if (chave === ACAO_SO_POR_CONCESSAO) return concedida
  // One general key in the map, even set to false, makes every general action need its own grant.
  // With none there, team membership is enough.
  return temAcaoGeral(acoes) ? concedida : daEquipe.has(role)
}

export const podeEditarPonto = (role: PapelDito, permissoes?: PermissoesDitas): boolean =>
  [role, ...(permissoes?.papeisExtras ?? []).filter(e => extraValeParaOPapel(e, role))].some(
    p => p === 'Admin' || p === 'RH',
  ) && podeFazer(role, 'pontoEditar', permissoes)

// ---- Estoque e patrimônio

const recusaDaAcao = (area: string, rotulo: string): string =>
  `Você não tem a permissão "${rotulo}". Peça ao Administrador: Usuários & Permissões → ${area} → "${rotulo}" (no grupo ou só para você).`

export const semPermissaoDeEstoque = (chave: keyof typeof rotulosDasAcoesDeEstoque): string =>
  recusaDaAcao('Patrimônio e almoxarifado', rotulosDasAcoesDeEstoque[chave])

/**
 * Moving is a special action and inserting a general one, so "inserir" is demanded only when the
 * map holds general actions, as in podeFazer.
 */
const podeInserirPatrimonio = (role: PapelDito, permissoes?: PermissoesDitas): boolean =>
  podeFazer(role, 'patrimonioMover', permissoes) &&
  (!temAcaoGeral(permissoes?.acoes) || permissoes?.acoes?.inserir === true)

export function motivoSemPermissaoPatrimonio(role: PapelDito, permissoes?: PermissoesDitas): string | null {
  if (podeInserirPatrimonio(role, permissoes)) return null
  // Reached only after a refusal: if moving is allowed, the missing permission can only be
  // "inserir".
  return podeFazer(role, 'patrimonioMover', permissoes)
    ? recusaDaAcao('Cadastros e relatórios', 'Inserir dados')
    : semPermissaoDeEstoque('patrimonioMover')
}
