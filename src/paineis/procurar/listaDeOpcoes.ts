/*
 * Turns search results, recent items and the schedule shortcut into the groups that the list
 * draws. Found groups are cut to what is on view, and then the closing line is worked out from the
 * number really shown. A line that can be chosen joins the options; one that is only read is kept
 * apart from them.
 */
import { fimDoGrupo } from './buscarNoSistema'
import type { CadastrosPesquisaveis } from './cadastrosPesquisaveis'
import type { Recente } from './recentes'
import { enderecoDaLista } from './registrosDaBusca'
import type { GrupoDaBusca, GrupoDeResultados, ItemDaBusca } from './tipos'

export const POR_GRUPO = 5
/** O que "Ver mais" chega a mostrar: além disso, a lista inteira está na tela dela. */
export const TETO_DO_GRUPO = 10

export type Opcao =
  | { tipo: 'item'; grupo: GrupoDaBusca; item: ItemDaBusca }
  | { tipo: 'expandir'; grupo: GrupoDaBusca; rotulo: string }
  | { tipo: 'link'; href: string; rotulo: string }

export interface GrupoNaLista {
  id: string
  titulo: string
  /** O título só se ouve. */
  tituloOculto: boolean
  opcoes: readonly Opcao[]
  /** Quantos ficaram de fora, sem ter aonde ir para os ver. */
  resto?: string
}

interface ContextoDaLista {
  consulta: string
  expandidos: ReadonlySet<GrupoDaBusca>
  cadastros: CadastrosPesquisaveis
  abreACentral: boolean
}

/**
 * The suffix keeps the ids of recent and found groups apart when both are of the same kind.
 */
const idDoGrupo = (grupo: GrupoDaBusca, qual: 'recentes' | 'achados') => `busca-do-sistema-grupo-${grupo}-${qual}`

/**
 * Undefined means there is nowhere to see them all: screens never have such a place, and the
 * others depend on access. The closing line then becomes plain text instead of a link.
 */
function ondeVerTodos(grupo: GrupoDaBusca, { consulta, cadastros, abreACentral }: ContextoDaLista): string | undefined {
  if (grupo === 'telas') return undefined
  if (grupo === 'acoes')
    return abreACentral ? `/app/central-ajuda?busca=${encodeURIComponent(consulta.trim())}` : undefined
  const cadastro = cadastros[grupo]
  return cadastro && enderecoDaLista(cadastro, consulta.trim())
}

export const gruposNaLista = (resultados: readonly GrupoDeResultados[], contexto: ContextoDaLista): GrupoNaLista[] =>
  resultados.map(({ grupo, titulo, itens, total, parecidos }) => {
    const expandido = contexto.expandidos.has(grupo)
    // Similar results are shown as they came. For the others, the search must already have brought
    // up to ten items, because expanding only cuts later and fetches nothing.
    const aVista = parecidos ? itens : itens.slice(0, expandido ? TETO_DO_GRUPO : POR_GRUPO)
    const href = ondeVerTodos(grupo, contexto)
    // With 12 found, 5 are shown and 5 more offered; after expanding, 2 stay hidden and get the
    // link or the text.
    const fim = fimDoGrupo({ grupo, total, mostrados: aVista.length, expandido, href, teto: TETO_DO_GRUPO })
    const opcoes: Opcao[] = aVista.map(item => ({ tipo: 'item', grupo, item }))
    // The group goes along so that whoever handles the choice knows which one to expand. Pushed
    // last, the option takes the number right after the items.
    if (fim?.tipo === 'expandir') opcoes.push({ tipo: 'expandir', grupo, rotulo: fim.rotulo })
    if (fim?.tipo === 'link') opcoes.push(fim)
    return {
      id: idDoGrupo(grupo, 'achados'),
      titulo: parecidos ? 'Telas parecidas' : titulo,
      tituloOculto: parecidos,
      opcoes,
      ...(fim?.tipo === 'texto' && { resto: fim.rotulo }),
    }
  })

/** Quem não tem as fichas das pessoas acha-as no lugar em que trabalham. */
export const grupoDaAgenda = (consulta: string): GrupoNaLista => ({
  id: 'busca-do-sistema-grupo-agenda',
  titulo: 'Pessoas escaladas',
  tituloOculto: true,
  opcoes: [
    {
      tipo: 'link',
      href: `/app/agenda-escala?busca=${encodeURIComponent(consulta.trim())}`,
      rotulo: 'Procurar na Agenda da Escala',
    },
  ],
})

/**
 * The group id comes from the first recent item, though the list may mix kinds; each option keeps
 * its own kind for the icon. With no recent items there is no group, so no empty title appears.
 */
export const grupoDosRecentes = (recentes: readonly Recente[]): GrupoNaLista[] =>
  recentes[0]
    ? [
        {
          id: idDoGrupo(recentes[0].grupo, 'recentes'),
          titulo: 'Recentes',
          tituloOculto: false,
          opcoes: recentes.map(({ grupo, ...item }) => ({ tipo: 'item', grupo, item })),
        },
      ]
    : []
