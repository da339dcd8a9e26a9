/*
 * Joins what a person was granted with what their groups grant, under two models: one where each
 * non-empty own list replaces the group's, and one where the group's grants are a base the person
 * adds to. Several groups are first reduced to one with combinarGrupos, and that result goes in as
 * the group side. In lists of reach an empty array means no limit, so joining with an empty one
 * must give empty, not the other side's entries. The last function runs both models on the same
 * input and puts the difference into words.
 */
import type { Permissoes } from '../tipos'
import {
  ACAO_SO_POR_CONCESSAO,
  acoesEspeciais,
  catalogoDeAcoes,
  ehAcaoEspecial,
  estaNasEspeciais,
  temAcaoGeral,
} from './acoes'
import { abridorDeTelas, decisaoExplicita, podeFazer } from './decidir'
import { rotuloDoPapel } from './papeis'
import { telasDoSistema } from './registro'

type Ditas = Permissoes | null | undefined
type ListaDePermissoes = 'modulos' | 'empresasPermitidas' | 'casasPermitidas' | 'papeisExtras' | 'postosPermitidos'

/**
 * Keeps the order of first appearance: ['rondas'] with ['postos', 'rondas'] gives ['rondas',
 * 'postos']. Absent lists count as empty.
 */
const unir = (...listas: (readonly string[] | undefined)[]): string[] => [...new Set(listas.flatMap(l => l ?? []))]
const chavesDasTelas = Object.keys(telasDoSistema)

/** As telas que o papel abre sem lista concedida. */
export const modulosPadraoDoPapel = (role: string | null | undefined, papeisExtras: readonly string[] = []): string[] =>
  chavesDasTelas.filter(abridorDeTelas(role, { papeisExtras: [...papeisExtras] }))

function acoesDoModeloAntigo(proprias: Permissoes['acoes'], doGrupo: Permissoes['acoes']): Record<string, boolean> {
  // General actions come whole from one side, never mixed: own {editar} with group {inserir}
  // leaves only editar. The spread makes a copy, so the changes below do not reach the stored
  // permissions.
  const acoes = { ...(temAcaoGeral(proprias) ? proprias : doGrupo) }
  for (const chave of acoesEspeciais) {
    // Special actions are decided one by one, and an own key wins even when it says false. Own
    // {almoxReceber: false} over group {inserir: true, almoxReceber: true} gives {inserir: true,
    // almoxReceber: false}.
    const valor = proprias && Object.hasOwn(proprias, chave) ? proprias[chave] : doGrupo?.[chave]
    if (valor === undefined) delete acoes[chave]
    else acoes[chave] = valor
  }
  return acoes
}

export interface OpcoesDaJuncao {
  modeloSoma?: boolean
  role?: string | null
  temGrupo?: boolean
}

/** O que a pessoa pode depois de junta com os grupos. */
export function permissoesEfetivas(
  proprias: Ditas,
  doGrupo: Ditas,
  opcoes: OpcoesDaJuncao = {},
): Permissoes | undefined {
  // The role and temGrupo matter only on this path; the older model ignores them.
  if (opcoes.modeloSoma) return somarPermissoes(proprias, doGrupo, opcoes.role, opcoes.temGrupo)
  if (!proprias && !doGrupo) return undefined
  // The whole list comes from the person if it has at least one entry, otherwise from the group.
  // It is copied, so the caller can change the result without touching either source.
  const lista = (campo: ListaDePermissoes) => [...((proprias?.[campo]?.length ? proprias : doGrupo)?.[campo] ?? [])]
  return {
    modulos: lista('modulos'),
    empresasPermitidas: lista('empresasPermitidas'),
    casasPermitidas: lista('casasPermitidas'),
    papeisExtras: lista('papeisExtras'),
    postosPermitidos: lista('postosPermitidos'),
    acoes: acoesDoModeloAntigo(proprias?.acoes, doGrupo?.acoes),
    recebeAlertasEventos: proprias?.recebeAlertasEventos ?? doGrupo?.recebeAlertasEventos ?? false,
    campoNoComputador: (proprias?.campoNoComputador ?? doGrupo?.campoNoComputador) === true,
  }
}

function acoesSomadas(proprias: Permissoes['acoes'], doGrupo: Permissoes['acoes']): Record<string, boolean> {
  const acoes: Record<string, boolean> = {}
  // Grupo sem ação geral libera todas à equipe: guardar aqui as da pessoa fecharia as outras.
  if (temAcaoGeral(doGrupo)) {
    // Special keys are skipped in both loops because they are decided further down.
    for (const [chave, valor] of Object.entries(doGrupo ?? {}))
      if (!estaNasEspeciais(chave)) acoes[chave] = valor === true
    // Only the person's true values are added: an own inserir: false cannot take away the inserir:
    // true of the group.
    for (const [chave, valor] of Object.entries(proprias ?? {}))
      if (valor === true && !estaNasEspeciais(chave)) acoes[chave] = true
  }
  for (const chave of acoesEspeciais.filter(ehAcaoEspecial)) {
    // Without an explicit decision the key stays absent, which is different from storing false.
    const decisao = decisaoExplicita(chave, proprias, doGrupo)
    if (typeof decisao === 'boolean') acoes[chave] = decisao
  }
  // This action needs a true on either side; a refusal is not recorded, and it does not cancel the
  // other side's grant.
  if (proprias?.[ACAO_SO_POR_CONCESSAO] === true || doGrupo?.[ACAO_SO_POR_CONCESSAO] === true)
    acoes[ACAO_SO_POR_CONCESSAO] = true
  return acoes
}

/** O modelo novo: o que é da pessoa soma ao que vem do grupo. */
export function somarPermissoes(
  proprias: Ditas,
  doGrupo: Ditas,
  role?: string | null,
  temGrupo?: boolean,
): Permissoes | undefined {
  // Without a group there is nothing to add to, so the person's own lists stand alone. The call
  // passes no options, which selects the older model and keeps the two functions from calling each
  // other forever.
  if (!temGrupo || !doGrupo) return permissoesEfetivas(proprias, null)
  const papeisExtras = unir(doGrupo.papeisExtras, proprias?.papeisExtras)
  // A group without a list here has no limit, and the person's list must not create one: group []
  // with own ['C'] stays [], while group ['A', 'B'] with own ['C'] gives A, B and C.
  const alcance = (campo: 'empresasPermitidas' | 'postosPermitidos') =>
    doGrupo[campo]?.length ? unir(doGrupo[campo], proprias?.[campo]) : []
  const modulos = () => {
    if (doGrupo.modulos?.length) return unir(doGrupo.modulos, proprias?.modulos)
    // The person's screens alone would act as a closed list and take away those of the role, so
    // the role's go in first. With no list on either side it stays empty, and the role decides.
    return proprias?.modulos?.length ? unir(modulosPadraoDoPapel(role, papeisExtras), proprias.modulos) : []
  }
  // Not everything adds up here: a non-empty own house list replaces the group's, and an own false
  // for event alerts beats the group's true.
  return {
    modulos: modulos(),
    acoes: acoesSomadas(proprias?.acoes, doGrupo.acoes),
    papeisExtras,
    empresasPermitidas: alcance('empresasPermitidas'),
    postosPermitidos: alcance('postosPermitidos'),
    casasPermitidas: [...((proprias?.casasPermitidas?.length ? proprias : doGrupo).casasPermitidas ?? [])],
    recebeAlertasEventos: proprias?.recebeAlertasEventos ?? doGrupo.recebeAlertasEventos ?? false,
    campoNoComputador: proprias?.campoNoComputador === true || doGrupo.campoNoComputador === true,
  }
}

/** O grupo principal dá as ações e os papéis extras; os outros somam telas e alcance. */
export function combinarGrupos(principal: Ditas, outros: readonly Ditas[]): Permissoes | undefined {
  // A lone main group is returned as it is, the same object and not a copy, so the result must not
  // be changed in place.
  if (!outros.length) return principal ?? undefined
  const todos = [principal, ...outros]
  // One group with an empty or absent list is enough to lift the limit: ['A'] with ['B'] gives
  // both, ['A'] with [] gives [].
  const alcance = (campo: Exclude<ListaDePermissoes, 'papeisExtras'> | 'clientesPermitidos') =>
    todos.every(p => p?.[campo]?.length) ? unir(...todos.map(p => p?.[campo])) : []
  return {
    acoes: { ...principal?.acoes },
    papeisExtras: [...(principal?.papeisExtras ?? [])],
    modulos: alcance('modulos'),
    casasPermitidas: alcance('casasPermitidas'),
    empresasPermitidas: alcance('empresasPermitidas'),
    clientesPermitidos: alcance('clientesPermitidos'),
    postosPermitidos: alcance('postosPermitidos'),
    recebeAlertasEventos: todos.some(p => p?.recebeAlertasEventos === true),
  }
}

const ficouMaisLargo = (antes: readonly string[] = [], depois: readonly string[] = []): boolean => {
  const tinha = new Set(antes)
  // An empty list before was already unlimited and cannot grow. From ['A'] both [] and ['A', 'B']
  // are wider; from ['A', 'B'], ['A'] is not.
  return tinha.size > 0 && (!depois.length || depois.some(id => !tinha.has(id)))
}

/** O que a pessoa ganharia ao passar para o modelo em que o grupo soma, dito para quem administra. */
export function oQueOGrupoAcrescenta(
  proprias: Ditas,
  doGrupo: Ditas,
  role?: string | null,
  temGrupo?: boolean,
): string[] {
  if (!role) return []
  const antes = permissoesEfetivas(proprias, doGrupo)
  const depois = somarPermissoes(proprias, doGrupo, role, temGrupo)
  // Each opener is built once and reused for all the screens, which keeps comparing many people
  // cheap.
  const abriaAntes = abridorDeTelas(role, antes)
  const abreDepois = abridorDeTelas(role, depois)
  const extrasDeAntes = new Set(antes?.papeisExtras)
  return [
    ...Object.entries(telasDoSistema)
      .filter(([key]) => !abriaAntes(key) && abreDepois(key))
      .map(([, tela]) => `a tela ${tela.rotulo}`),
    ...catalogoDeAcoes
      .filter(({ chave }) => !podeFazer(role, chave, antes) && podeFazer(role, chave, depois))
      .map(({ rotulo }) => `a ação "${rotulo}"`),
    ...(depois?.papeisExtras ?? []).filter(p => !extrasDeAntes.has(p)).map(p => `a área extra ${rotuloDoPapel(p)}`),
    ...(ficouMaisLargo(antes?.empresasPermitidas, depois?.empresasPermitidas) ? ['mais empresas do grupo'] : []),
    ...(ficouMaisLargo(antes?.postosPermitidos, depois?.postosPermitidos) ? ['mais postos'] : []),
  ]
}
