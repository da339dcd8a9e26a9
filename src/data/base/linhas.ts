import { comoLista, ehMapa } from '@nuvem/comum/valores'
import type { Dia } from '../calendario/dias'
import type { RegraDeDataDoFato } from './dataDoFato'
import type { FaixaDoValor, UnidadeDaBase } from './valores'

export const ROTULOS_DAS_DIMENSOES = {
  municipio_ibge: 'município (código IBGE)',
  subitem_lc116: 'subitem da LC 116',
  uf: 'UF',
  cct: 'convenção coletiva',
  posto: 'posto',
}

/** De que o valor depende além da data; vazio no que vale em todo lugar. */
export type DimensoesDaLinha = Partial<Record<keyof typeof ROTULOS_DAS_DIMENSOES, string | number>>

export const NOMES_DAS_DIMENSOES = Object.keys(ROTULOS_DAS_DIMENSOES) as (keyof DimensoesDaLinha)[]

export const mesmasDimensoes = (a: DimensoesDaLinha = {}, b: DimensoesDaLinha = {}): boolean =>
  NOMES_DAS_DIMENSOES.every(nome => String(a[nome] ?? '') === String(b[nome] ?? ''))

export type EstagioDeLiberacao = 'ficticio' | 'piloto' | 'todos'

/** "global" vale para todos; os outros tipos ("cnpj", "contrato"...) valem para o que o id aponta. */
export type EscopoDaLinha = { tipo: string; id: string | null }

export type VigenciaDaLinha = {
  inicio: Dia | null
  fim: Dia | null
  inicio_conferido: boolean
  /** De quando vale a linha cujo começo ninguém conferiu na norma. */
  vale_sem_confirmacao_desde: Dia | null
}

export type CitacaoLegal = { norma: string; dispositivo?: string }
/** `consultadoEm` é nulo quando ninguém anotou o dia da leitura. */
export type FonteDaLinha = { url: string; consultadoEm: Dia | null }

/** Um valor legal com data: o que as contas leem. */
export type LinhaDeCalculo = {
  linhaId: string
  chave: string
  dimensoes: DimensoesDaLinha
  escopo: EscopoDaLinha
  valor: unknown
  complemento?: Record<string, unknown>
  faixa?: FaixaDoValor
  unidade: UnidadeDaBase
  vigencia: VigenciaDaLinha
  situacao: string
  entraNoCalculo: boolean
  origem?: 'base' | 'publicacao' | 'campo'
  /** A ordem das publicações do contador. */
  seq?: number
  /** Para qual o contador a publicou. */
  empresaId?: string
  /** A citação legal em texto. */
  fonte: string | null
  /** Onde ler a norma. */
  url?: string
}

/** A linha como a plataforma a publica, com a prova do valor e o degrau em que está a liberação. */
export type LinhaDaBase = Omit<LinhaDeCalculo, 'dimensoes' | 'fonte'> & {
  dimensoes?: DimensoesDaLinha
  fonte?: string | null
  base_legal: CitacaoLegal[]
  fontes: FonteDaLinha[]
  liberadaPara?: EstagioDeLiberacao | null
  degrauChaves?: string[]
  desfeita?: boolean
  fechaAoValerParaTodos?: { linhaId: string; fimNovo: Dia }
}

export type QuemResolve = 'plataforma' | 'quem_digitou' | 'contador'

/** O que se sabe de uma chave da base, haja ou não valor para ela. */
export type DefinicaoDaChave = {
  rotulo: string
  rotulo_curto?: string
  explicacao_simples?: string
  unidade: UnidadeDaBase
  dataDoFato?: RegraDeDataDoFato
  dimensoes?: (keyof DimensoesDaLinha)[]
  /** Os escopos em que o contador pode pôr um valor próprio por cima da lei. */
  escopos_permitidos?: string[]
  /** Quem informa o valor quando a base não o tem; sem isto, a plataforma. */
  quemResolve?: QuemResolve
}

export type BaseParaCalculo = {
  linhas: readonly LinhaDeCalculo[]
  definicoes: Record<string, DefinicaoDaChave>
  politica?: 'pendente'
}

/** O valor que o contador publica para uma empresa por cima da base. */
export type PublicacaoDoContador = {
  empresaId?: string
  situacao?: string
  escopo?: { tipo: string; id?: string | null } | null
  chave?: unknown
  dimensoes?: DimensoesDaLinha
  valor?: unknown
  unidade: UnidadeDaBase
  vigencia?: { inicio?: Dia | null; fim?: Dia | null }
  origem?: unknown
  seq?: number
}

function citarNormas(baseLegal: unknown, maximo: number): string {
  return comoLista(baseLegal)
    .filter(ehMapa)
    .map(({ norma, dispositivo }) =>
      [norma, dispositivo].filter(parte => typeof parte === 'string' && parte).join(', '),
    )
    .filter(Boolean)
    .join('; ')
    .slice(0, maximo)
}

/** A norma e o endereço que a tela mostra ao lado do valor. */
export function citacaoDaLinha(linha: Pick<LinhaDaBase, 'base_legal' | 'fontes'>): {
  norma: string
  url: string | null
} {
  const segura = comoLista(linha.fontes)
    .filter(ehMapa)
    .find(({ url }) => typeof url === 'string' && /^https:\/\//i.test(url))
  return {
    norma: citarNormas(linha.base_legal, 300) || 'sem citação na Base',
    url: segura ? String(segura.url) : null,
  }
}

export function linhaParaCalculo(linha: LinhaDaBase): LinhaDeCalculo {
  const { url } = citacaoDaLinha(linha)
  return {
    linhaId: String(linha.linhaId),
    chave: String(linha.chave),
    dimensoes: linha.dimensoes ?? {},
    escopo: linha.escopo,
    valor: linha.valor,
    ...(linha.complemento && { complemento: linha.complemento }),
    ...(linha.faixa && { faixa: linha.faixa }),
    unidade: linha.unidade,
    vigencia: linha.vigencia,
    situacao: linha.situacao,
    entraNoCalculo: linha.entraNoCalculo === true,
    ...(linha.origem && { origem: linha.origem }),
    fonte: citarNormas(linha.base_legal, 400) || null,
    ...(url && { url }),
  }
}

export function linhaDaPublicacao(
  linhaId: string,
  publicacao: PublicacaoDoContador,
  faixasPorChave: Record<string, FaixaDoValor>,
): LinhaDeCalculo | null {
  const { situacao, escopo, chave, vigencia, origem, seq, empresaId } = publicacao
  if (situacao !== 'publicado' || !escopo || typeof chave !== 'string') return null
  const faixa = Object.hasOwn(faixasPorChave, chave) ? faixasPorChave[chave] : undefined
  return {
    linhaId,
    chave,
    dimensoes: publicacao.dimensoes ?? {},
    escopo: { tipo: escopo.tipo, id: escopo.id ?? null },
    valor: publicacao.valor,
    unidade: publicacao.unidade,
    vigencia: {
      inicio: vigencia?.inicio ?? null,
      fim: vigencia?.fim ?? null,
      inicio_conferido: true,
      vale_sem_confirmacao_desde: null,
    },
    situacao: 'confirmado',
    entraNoCalculo: true,
    origem: 'publicacao',
    ...(seq !== undefined && { seq }),
    ...(empresaId && { empresaId }),
    fonte: null,
    complemento: { origemDaPublicacao: typeof origem === 'string' ? origem : 'manual' },
    ...(faixa && { faixa }),
  }
}

/** O catálogo de serviços é de todas as empresas, e um contrato pode mudar de dona: o que se publica para uma fica nela. */
export const ehDaEmpresaEmJogo = ({ empresaId }: { empresaId?: string }, escopos: readonly EscopoDaLinha[]): boolean =>
  !empresaId || escopos.every(({ tipo, id }) => tipo !== 'cnpj' || id === empresaId)

export const linhaConfirmada = (linha: Pick<LinhaDeCalculo, 'situacao' | 'entraNoCalculo'>): boolean =>
  linha.situacao === 'confirmado' && linha.entraNoCalculo !== false

type ComVigencia = { vigencia?: Partial<VigenciaDaLinha> | null }

/** Uma ponta que falta fica aberta. As consultas de valor usam a régua mais exigente, de `coberturaDaVigencia`. */
export function vigenteNoDia({ vigencia }: ComVigencia, dia: Dia): boolean {
  const { inicio, fim } = vigencia ?? {}
  return (typeof inicio !== 'string' || inicio <= dia) && (typeof fim !== 'string' || fim >= dia)
}

export type CoberturaDaVigencia = {
  cobre: boolean
  inicioEfetivo: Dia | null
  naoConferido: boolean
  /** O dia cai antes de um começo que ninguém conferiu: pode ser que a norma já valesse. */
  antesDaLeitura: boolean
}

export function coberturaDaVigencia({ vigencia }: ComVigencia, dia: Dia): CoberturaDaVigencia {
  const naoConferido = vigencia?.inicio_conferido === false
  const inicioEfetivo = vigencia?.inicio || vigencia?.vale_sem_confirmacao_desde || null
  const acabou = Boolean(vigencia?.fim) && dia > String(vigencia?.fim)
  const comecou = inicioEfetivo !== null && dia >= inicioEfetivo
  return {
    cobre: comecou && !acabou,
    inicioEfetivo,
    naoConferido,
    antesDaLeitura: !acabou && inicioEfetivo !== null && !comecou && naoConferido,
  }
}
