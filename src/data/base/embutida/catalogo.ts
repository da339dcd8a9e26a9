/*
 * Builds the legal base that ships with the application from four groups of keys. The merged list
 * feeds both exports: the definitions, with their values stripped, and the lines, one for each
 * value of each key. A key without values therefore still has a definition but yields no line.
 */
import { type DefinicaoDaChave, type LinhaDaBase, type LinhaDeCalculo, linhaParaCalculo } from '../linhas'
import { CHAVES_DAS_DECLARACOES } from './declaracoes'
import { CHAVES_DA_FOLHA } from './folha'
import { BASE_FISCAL_RJ_FONTES } from './fontes'
import { type ChaveEmbutida, LEITURA_DAS_NORMAS, type ValorEmbutido } from './montagem'
import { CHAVES_DAS_RETENCOES } from './retencoes'
import { CHAVES_DOS_TRIBUTOS } from './tributos'

/**
 * A later group overwrites an earlier one, so a key must belong to a single group or its first
 * definition is lost.
 */
const CHAVES = Object.entries({
  ...CHAVES_DA_FOLHA,
  ...CHAVES_DAS_RETENCOES,
  ...CHAVES_DOS_TRIBUTOS,
  ...CHAVES_DAS_DECLARACOES,
})

/** O que cada chave da base legal é, haja ou não valor para ela. */
export const definicoesDasChaves: Record<string, DefinicaoDaChave> = Object.fromEntries(
  CHAVES.map(([chave, { valores: _, ...definicao }]) => [chave, definicao]),
)

export type LinhaEmbutida = LinhaDaBase & LinhaDeCalculo

function montarLinha(chave: string, { unidade }: ChaveEmbutida, embutido: ValorEmbutido): LinhaEmbutida {
  const { inicio, fim, valor, normas, complemento } = embutido
  // Only null means unconfirmed. A value of 0 or false is still confirmed and enters the
  // calculation.
  const confirmado = valor !== null
  const fontes = normas.map(([id, dispositivo]) => ({ ...BASE_FISCAL_RJ_FONTES[id], dispositivo }))
  // The id is made of key and start, as in 'base__folha.salario_minimo__2026-01-01', so two values
  // of a key cannot share a start. A value without a start gets 'antes' and carries
  // LEITURA_DAS_NORMAS as the day since which it holds unconfirmed.
  const linha: LinhaDaBase = {
    linhaId: `base__${chave}__${inicio ?? 'antes'}`,
    chave,
    escopo: { tipo: 'global', id: null },
    valor,
    ...(complemento && { complemento }),
    unidade,
    vigencia: {
      inicio,
      fim,
      inicio_conferido: inicio !== null,
      vale_sem_confirmacao_desde: inicio ? null : LEITURA_DAS_NORMAS,
    },
    situacao: confirmado ? 'confirmado' : 'a_confirmar',
    entraNoCalculo: confirmado,
    origem: 'base',
    base_legal: fontes.map(({ norma, dispositivo }) => ({ norma, ...(dispositivo && { dispositivo }) })),
    fontes: fontes.flatMap(({ url }) => (url ? [{ url, consultadoEm: null }] : [])),
  }
  // Spread last, so the fields from linhaParaCalculo replace any of the same name.
  return { ...linha, ...linhaParaCalculo(linha) }
}

/** A base legal que vem com o aplicativo. */
export const linhasDaBase: readonly LinhaEmbutida[] = CHAVES.flatMap(([chave, definicao]) =>
  definicao.valores.map(valor => montarLinha(chave, definicao, valor)),
)
