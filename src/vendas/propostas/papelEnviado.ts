/*
 * Rebuilds the copy of a proposal as the client received it from stored data of unknown shape.
 * lerPapelEnviado first refuses a copy whose maps or price lines are malformed, then clones it and
 * passes the document fields through the small cleaners here and in the sibling modules. Bad
 * optional fields fall back to a default, an empty text or null instead of making the copy
 * unreadable. The validity limits are shared with the code that creates proposals and counts their
 * remaining days.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { ResultadoDoPreco } from '../precos/tipos'
import { BLOCOS_DE_TEXTO } from './blocos'
import { lerIndicadores } from './indicadores'
import { limparValorDoBloco } from './textosDaProposta'
import type { DadosDoDocumento, TextosPorBloco } from './tipos'
import { lerValoresPorAno } from './valoresPorAno'

export const VALIDADE_PADRAO = 60
export const VALIDADE_MAXIMA = 3650

/** Um telefone digitado no campo da validade passaria do último dia que o calendário conhece, e a tela não abriria mais. */
export const diasDeValidade = (dias: unknown): number =>
  Math.min(VALIDADE_MAXIMA, inteiroPositivo(dias) || VALIDADE_PADRAO)

/** Só os blocos que existem, cada um na forma dele. */
export function limparTextos(textos: unknown): TextosPorBloco {
  if (!ehMapa(textos)) return {}
  const limpos: TextosPorBloco = {}
  for (const bloco of BLOCOS_DE_TEXTO) {
    // Walks the known blocks rather than the input's keys, so unknown ids never get through. Only
    // the object's own keys count, not inherited ones.
    const valor = Object.hasOwn(textos, bloco.id) ? limparValorDoBloco(bloco, textos[bloco.id]) : undefined
    if (valor !== undefined) limpos[bloco.id] = valor
  }
  return limpos
}

export const limparOcultos = (ocultos: unknown): string[] | null => {
  const ids = Array.isArray(ocultos) ? ocultos.filter(id => typeof id === 'string') : []
  // Duplicates are removed in first-seen order; nothing left to hide is null, not an empty list.
  return ids.length ? [...new Set(ids)] : null
}

const texto = (valor: unknown): string => (typeof valor === 'string' || typeof valor === 'number' ? String(valor) : '')

const comNome = <T extends { nome: string }>(valor: unknown): T | null =>
  ehMapa(valor) ? (valor as object as T) : null

function emitidaEm(valor: unknown): string {
  // Keeps the day of a full timestamp: "2026-03-01T10:00:00Z" gives "2026-03-01". Anything that
  // isn't a real day gives an empty text.
  const dia = texto(valor).slice(0, 10)
  return ehDiaIso(dia) ? dia : ''
}

const ehLinha = (linha: unknown): boolean => ehMapa(linha) && ehMapa(linha.detalhe) && typeof linha.cargo === 'string'

/** O que o cliente recebeu: os dados (`d`) e o preço (`r`). Nulo quando a cópia não se lê. */
export function lerPapelEnviado(papel: unknown): { d: DadosDoDocumento; r: ResultadoDoPreco } | null {
  if (!ehMapa(papel) || !ehMapa(papel.dados) || !ehMapa(papel.resultado)) return null
  const { linhas } = papel.resultado
  // One bad line rejects the whole copy, since a partial table wouldn't match its total. An empty
  // list passes.
  if (!Array.isArray(linhas) || !linhas.every(ehLinha)) return null
  // Cloned so that edits to the result never reach the stored copy.
  const dados = structuredClone(papel.dados)
  return {
    r: structuredClone(papel.resultado) as object as ResultadoDoPreco,
    d: {
      ...(dados as object as DadosDoDocumento),
      numero: texto(dados.numero),
      clienteNome: texto(dados.clienteNome),
      validadeDias: diasDeValidade(dados.validadeDias),
      emitidaEm: emitidaEm(dados.emitidaEm),
      textos: limparTextos(dados.textos),
      ocultos: limparOcultos(dados.ocultos),
      portal: typeof dados.portal === 'string' ? dados.portal : null,
      indicadores: lerIndicadores(dados.indicadores),
      porAno: lerValoresPorAno(dados.porAno),
      supervisor: comNome(dados.supervisor),
      convencao: comNome(dados.convencao),
      assinante: comNome(dados.assinante),
    },
  }
}
