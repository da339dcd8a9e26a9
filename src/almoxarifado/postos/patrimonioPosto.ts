import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import type { BemPrevisto, Posto } from '@/escalas/tipos'
import { definicoesDosTipos } from '../bens/definicoesDosTipos'
import { diasDesde } from '../bens/diasDoBem'
import { acharTipoDoCatalogo } from '../bens/fichaTecnica'
import { estaBaixado } from '../bens/filtrarAtivos'
import { ehMaterialDeConsumo, normalizarTipo } from '../bens/nomesDeTipo'
import { faltaDaLinha } from '../conferir/patrimonioFaltas'
import type { Ativo, TipoDeBem } from '../tipos'

/** Um tipo de bem num posto: quantos se esperam e quantos há. */
export interface LinhaDaCobertura {
  categoria: string
  /** Zero quando o tipo está no posto sem ser esperado. */
  previsto: number
  real: number
  /** Na assistência ou extraviados. */
  indisponivel: number
  motivoIndisponivel?: string
  comAEquipe: number
  /** Dos que estão com a equipe, os de um tipo que não sai do posto. */
  foraDoLugar: number
}

/** O posto de que o bem é, também enquanto uma pessoa ou a assistência o tem. */
export const postoBaseDoBem = ({ postoBaseId, posseTipo, posseId }: Ativo): string | null =>
  postoBaseId || (posseTipo === 'posto' && posseId) || null

/** Os bens de um posto que ainda não tiveram baixa. */
export const bensDoPosto = (ativos: readonly Ativo[], postoId: string): Ativo[] =>
  ativos.filter(ativo => !estaBaixado(ativo) && postoBaseDoBem(ativo) === postoId)

/** O que se gasta não tem número de patrimônio: o contrato o prevê, e ninguém o conta no posto. */
export const ehConsumoPrevisto = (
  { categoria, periodo, tipoItem }: BemPrevisto,
  consumoDaEmpresa?: readonly string[] | null,
): boolean => !!periodo || tipoItem === 'consumo' || ehMaterialDeConsumo(categoria, consumoDaEmpresa)

const foraDeUso = ({ estado }: Ativo): boolean => estado === 'manutencao' || estado === 'extraviado'

/** Nenhum quando uns estão na assistência e outros sumiram. */
function motivoDosParados(parados: readonly Ativo[]): string | undefined {
  if (!parados.length) return undefined
  if (parados.every(({ estado }) => estado === 'manutencao')) return 'na assistência'
  if (parados.some(({ estado }) => estado === 'manutencao')) return undefined
  return parados.length === 1 ? 'extraviado' : 'extraviados'
}

/** O que a empresa diz dos tipos de bem, além do que a casa já sabe. */
interface TiposDaEmpresa {
  catalogo?: readonly TipoDeBem[]
  tiposConsumoExtras?: readonly string[] | null
}

/** O que o contrato prevê no posto e o que há nele, por tipo de bem. O posto que fechou já não espera nada. */
export function linhasDoPosto(
  ativos: readonly Ativo[],
  posto: Pick<Posto, 'id' | 'previstoBens' | 'status'>,
  { catalogo = definicoesDosTipos, tiposConsumoExtras }: TiposDaEmpresa = {},
): LinhaDaCobertura[] {
  const { id, previstoBens = [] } = posto
  const previstos = agruparPor(
    previstoBens.filter(linha => postoAtivo(posto) && !ehConsumoPrevisto(linha, tiposConsumoExtras)),
    ({ categoria }) => normalizarTipo(categoria),
  )
  const bens = agruparPor(bensDoPosto(ativos, id), ({ categoria }) => normalizarTipo(categoria))
  return [...new Set([...previstos.keys(), ...bens.keys()])]
    .map((tipo): LinhaDaCobertura => {
      const doTipo = bens.get(tipo) ?? []
      const esperados = previstos.get(tipo) ?? []
      const categoria = esperados[0]?.categoria || doTipo[0]?.categoria || 'Sem tipo'
      const parados = doTipo.filter(foraDeUso)
      const comAEquipe = doTipo.filter(ativo => ativo.posseTipo === 'pessoa' && !foraDeUso(ativo)).length
      const motivoIndisponivel = motivoDosParados(parados)
      return {
        categoria,
        previsto: somaDe(esperados, ({ quantidade }) => Math.max(0, quantidade || 0)),
        real: doTipo.length - parados.length,
        indisponivel: parados.length,
        ...(motivoIndisponivel && { motivoIndisponivel }),
        comAEquipe,
        foraDoLugar: acharTipoDoCatalogo(categoria, catalogo)?.ficaNoPosto ? comAEquipe : 0,
      }
    })
    .sort((a, b) => compararTexto(a.categoria, b.categoria))
}

export interface ResumoDoPosto {
  reais: number
  faltando: number
  indisponiveis: number
  foraDoLugar: number
}

/** De um posto, ou de muitos juntos. */
export const resumoDoPosto = (
  linhas: readonly Pick<LinhaDaCobertura, 'previsto' | 'real' | 'indisponivel' | 'foraDoLugar'>[],
): ResumoDoPosto => ({
  reais: somaDe(linhas, ({ real }) => real),
  faltando: somaDe(linhas, faltaDaLinha),
  indisponiveis: somaDe(linhas, ({ indisponivel }) => indisponivel),
  foraDoLugar: somaDe(linhas, ({ foraDoLugar }) => foraDoLugar),
})

/** Vazia quando não há nada a dizer. */
export const fraseDoResumoDoPosto = ({ faltando, indisponiveis, foraDoLugar }: Omit<ResumoDoPosto, 'reais'>): string =>
  [
    faltando > 0 && (faltando === 1 ? 'falta 1' : `faltam ${faltando}`),
    indisponiveis > 0 && `${indisponiveis} fora de uso`,
    foraDoLugar > 0 && `${foraDoLugar} fora do lugar`,
  ]
    .filter(Boolean)
    .join(' · ')

const DIAS_DE_UMA_CONFERENCIA = 90

export interface FonteDosNumeros {
  /** "conferido" quando alguém viu cada bem há pouco. */
  confianca: 'conferido' | 'cadastro'
  frase: string
}

/** Em que se apoia o número de bens de um posto: no que alguém viu lá, ou só no cadastro. */
export function fonteDosNumeros(bens: readonly Ativo[], agoraMs: number): FonteDosNumeros {
  const vistos = bens.filter(
    ({ vistoEm }) => (diasDesde(vistoEm, agoraMs) ?? Infinity) < DIAS_DE_UMA_CONFERENCIA,
  ).length
  if (!bens.length) return { confianca: 'cadastro', frase: 'não há bem cadastrado neste posto' }
  if (vistos === bens.length)
    return { confianca: 'conferido', frase: `todos foram vistos nos últimos ${DIAS_DE_UMA_CONFERENCIA} dias` }
  const frase = vistos
    ? `do cadastro; só ${vistos} de ${bens.length} foram vistos nos últimos ${DIAS_DE_UMA_CONFERENCIA} dias`
    : `do cadastro; ninguém conferiu estes bens nos últimos ${DIAS_DE_UMA_CONFERENCIA} dias`
  return { confianca: 'cadastro', frase }
}
