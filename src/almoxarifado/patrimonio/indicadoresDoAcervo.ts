/*
 * Computes the figures of the asset panel in one call: counts and values per slice, groupings by
 * place and by type, alerts and coming due dates. Each slice carries the filter that opens the
 * list on the bens it counts. Fixed slices and those by situation get their numbers by running
 * that filter over the whole collection, whereas place and type are grouped in a single pass over
 * the bens not written off. The clock and the due-date rules come in through the context, so
 * nothing here reads the current time.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { alertasDoAtivo, type ContextoDosAlertas, vencimentosDoAtivo } from '../bens/alertas'
import { type ResumoDoCusto, resumoDoCusto } from '../bens/custoDoBem'
import { diasAte } from '../bens/diasDoBem'
import { estaBaixado, type FiltrosDoPatrimonio, filtrarAtivos } from '../bens/filtrarAtivos'
import { type ResumoDoPatrimonio, resumoDoPatrimonio, valorDosBens } from '../bens/resumoDoPatrimonio'
import { rotulosDosEstadosDoAtivo } from '../bens/vocabulario'
import type { Ativo, EstadoDoAtivo } from '../tipos'

/** Uma barra ou um cartão que abre a lista nos bens que conta. */
export interface FatiaDoAcervo {
  id: string
  nome: string
  quantos: number
  valorCentavos: number
  filtro: FiltrosDoPatrimonio
}

export interface VencimentoProximo {
  ativo: Ativo
  rotulo: string
  data: string
  /** Negativo quando já passou. */
  dias: number
}

/**
 * Spread into the filters so that a list opened from a slice leaves out written-off bens, as the
 * count did.
 */
const VIVOS = { naoBaixado: true } satisfies FiltrosDoPatrimonio

/**
 * The keys become properties of IndicadoresDoAcervo through FatiaUnica, so a slice added here also
 * appears in the result with no other change.
 */
const FATIAS = {
  vencidos: { id: 'vencidos', nome: 'Vencidos', filtro: { ...VIVOS, vencendo: 'vencido' } },
  vencendo: { id: 'vencendo', nome: 'Vencem em 60 dias', filtro: { ...VIVOS, vencendo: '60' } },
  parados: { id: 'parados', nome: 'Parados há 90 dias', filtro: { ...VIVOS, parado: '90' } },
  manutencao: { id: 'manutencao', nome: 'Em manutenção', filtro: { ...VIVOS, estado: 'manutencao' } },
  // O que teve baixa como perda também conta aqui.
  perdas: { id: 'perdas', nome: 'Perdas', filtro: { perda: 'tudo' } },
  perdas12m: { id: 'perdas12m', nome: 'Perdas em 12 meses', filtro: { perda: '12m' } },
  semFoto: { id: 'sem-foto', nome: 'Sem foto', filtro: { ...VIVOS, faltando: 'foto' } },
  semNota: { id: 'sem-nota', nome: 'Sem nota fiscal', filtro: { ...VIVOS, faltando: 'nota' } },
  semValor: { id: 'sem-valor', nome: 'Sem valor', filtro: { ...VIVOS, faltando: 'valor' } },
  semSerie: { id: 'sem-serie', nome: 'Sem série', filtro: { ...VIVOS, faltando: 'serie' } },
  semEtiqueta: { id: 'sem-etiqueta', nome: 'Sem etiqueta impressa', filtro: { ...VIVOS, faltando: 'etiqueta' } },
} as const satisfies Record<string, Pick<FatiaDoAcervo, 'id' | 'nome' | 'filtro'>>

type FatiaUnica = keyof typeof FATIAS

export interface IndicadoresDoAcervo extends Record<FatiaUnica, FatiaDoAcervo> {
  saude: ResumoDoPatrimonio
  carteira: ResumoDoCusto
  porSituacao: FatiaDoAcervo[]
  onde: FatiaDoAcervo[]
  porTipo: FatiaDoAcervo[]
  comAlerta: number
  vencimentos: VencimentoProximo[]
}

/**
 * Sets the order in which situations are shown. 'baixado' stays out because these slices are
 * combined with VIVOS.
 */
const EM_ORDEM: readonly EstadoDoAtivo[] = ['disponivel', 'em-uso', 'manutencao', 'transito', 'extraviado']

type Grupo = Pick<FatiaDoAcervo, 'id' | 'nome' | 'filtro'>

const medida = (ativos: readonly Ativo[]) => ({ quantos: ativos.length, valorCentavos: valorDosBens(ativos) })

/** Os maiores primeiro. O bem sem grupo fica de fora. */
function agrupar(vivos: readonly Ativo[], grupoDe: (ativo: Ativo) => Grupo | null): FatiaDoAcervo[] {
  const grupos = new Map<string, Grupo>()
  // The callback does two jobs: it returns the key to group by and keeps the first Grupo seen for
  // each id. The name shown is therefore the one on the first bem of the group.
  const porId = agruparPor(vivos, ativo => {
    const grupo = grupoDe(ativo)
    if (grupo && !grupos.has(grupo.id)) grupos.set(grupo.id, grupo)
    return grupo?.id
  })
  // This must come after agruparPor has run, as that is what fills grupos. Each group came from at
  // least one bem, so the lookup by id finds its list.
  return [...grupos.values()]
    .map(grupo => ({ ...grupo, ...medida(porId.get(grupo.id)!) }))
    .sort((a, b) => b.quantos - a.quantos || compararTexto(a.nome, b.nome))
}

/**
 * Each posto is a group of its own, while people, the almoxarifado and third parties form one
 * group each. The posto: prefix keeps a posto's id apart from those fixed ids.
 */
function ondeEsta({ posseTipo, posseId, posseNome }: Ativo): Grupo | null {
  switch (posseTipo) {
    case 'posto':
      // Without an id there is nothing to filter by, so the bem joins no group.
      return posseId
        ? { id: `posto:${posseId}`, nome: posseNome || 'Posto', filtro: { ...VIVOS, postoId: posseId } }
        : null
    case 'pessoa':
      return { id: 'pessoas', nome: 'Com pessoas', filtro: { ...VIVOS, posseTipo } }
    case 'almoxarifado':
      return { id: 'almoxarifado', nome: 'Almoxarifado', filtro: { ...VIVOS, posseTipo } }
    case 'terceiro':
      return { id: 'terceiros', nome: 'Com terceiros', filtro: { ...VIVOS, posseTipo } }
    default:
      return null
  }
}

const doTipo = ({ categoria }: Ativo): Grupo | null =>
  categoria ? { id: categoria, nome: categoria, filtro: { ...VIVOS, categoria } } : null

export const vencimentosProximos = (
  ativos: readonly Ativo[],
  { agoraMs, vencimentosDe }: ContextoDosAlertas,
  dias = 90,
): VencimentoProximo[] =>
  ativos
    .filter(ativo => !estaBaixado(ativo))
    .flatMap(ativo =>
      vencimentosDoAtivo(ativo, vencimentosDe).flatMap(({ id, rotulo, data }) => {
        // Both ends count: with dias at 60, a date 60 days away stays and one 61 away goes. At -3
        // an expired document stays, but a garantia is dropped.
        const faltam = diasAte(data, agoraMs)
        // Uma garantia que acabou não pede nada a ninguém.
        if (faltam === null || faltam > dias || (faltam < 0 && id === 'garantia')) return []
        return [{ ativo, rotulo, data, dias: faltam }]
      }),
    )
    .sort((a, b) => a.dias - b.dias || compararTexto(a.ativo.patrimonio, b.ativo.patrimonio))

/**
 * Matches the 60 days of the vencendo slice, and is narrower than the default of 90.
 */
const DIAS_DO_PAINEL = 60

export function indicadoresDoAcervo(ativos: readonly Ativo[], ctx: ContextoDosAlertas): IndicadoresDoAcervo {
  const vivos = ativos.filter(ativo => !estaBaixado(ativo))
  // Filters ativos rather than vivos, because the perdas slices also count bens already written
  // off.
  const fatia = (grupo: Grupo): FatiaDoAcervo => ({ ...grupo, ...medida(filtrarAtivos(ativos, grupo.filtro, ctx)) })
  const unicas = Object.fromEntries(Object.entries(FATIAS).map(([chave, grupo]) => [chave, fatia(grupo)])) as Record<
    FatiaUnica,
    FatiaDoAcervo
  >
  return {
    ...unicas,
    saude: resumoDoPatrimonio(ativos, ctx),
    carteira: resumoDoCusto(ativos, ctx.agoraMs),
    porSituacao: EM_ORDEM.map(estado =>
      fatia({ id: estado, nome: rotulosDosEstadosDoAtivo[estado], filtro: { ...VIVOS, estado } }),
    ).filter(({ quantos }) => quantos > 0),
    onde: agrupar(vivos, ondeEsta),
    porTipo: agrupar(vivos, doTipo),
    comAlerta: vivos.filter(ativo => alertasDoAtivo(ativo, ctx.agoraMs, ctx).length > 0).length,
    vencimentos: vencimentosProximos(ativos, ctx, DIAS_DO_PAINEL),
  }
}
