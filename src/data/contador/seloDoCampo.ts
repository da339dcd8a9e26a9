/*
 * Decides what a fiscal field shows and whether the team can edit it. The stamp is read from the
 * record, and seloDoCampo combines it with the organisation's mark to choose state, tone and text.
 * estadoDaFaixa answers the same question for a whole screen, from the mark alone.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { diaBr } from '../calendario/textos'
import { chaveDoSelo, gerenciadoPelaCentral } from './mapeamentos'
import { lerMarcaDaCentral, type MarcaDaCentral } from './marcaDaCentral'

export interface SeloDaCentral {
  estado: 'publicado' | 'herdado' | 'congelado'
  /** Desde quando vale. */
  em?: string
  valorId?: string
  /** O que o campo guardava antes da Central: volta se nenhum valor publicado restar. */
  anterior?: unknown
}

/**
 * The map is indexed by the encoded key, so a path with dots must pass through chaveDoSelo. A
 * missing record or map gives undefined.
 */
export function entradaDoMapa(registro: object | null | undefined, mapa: string, campo: string): unknown {
  const entradas = (registro as Record<string, unknown> | null)?.[mapa]
  return ehMapa(entradas) ? entradas[chaveDoSelo(campo)] : undefined
}

/**
 * Only checks that the entry is a map; its inner fields are taken as they come.
 */
export function seloDoRegistro(registro: object | null | undefined, campo: string): SeloDaCentral | null {
  const selo = entradaDoMapa(registro, gerenciadoPelaCentral, campo)
  return ehMapa(selo) ? (selo as unknown as SeloDaCentral) : null
}

export interface EstadoDoCampo {
  estado: '1' | '2' | '3' | '4' | '4b' | '5' | '6' | '7'
  /**
   * False in states 3, 6 and 7, the ones built by travado; the others leave the field open.
   */
  editavel: boolean
  tom: 'neutro' | 'aviso' | 'gerenciado'
  texto: string | null
}

interface Campo {
  /**
   * The raw mark or one already read: lerMarcaDaCentral accepts both.
   */
  marca: unknown
  selo?: SeloDaCentral | null
  ajustadoNoDocumento?: boolean
  nuncaGravado?: boolean
  divergeDaLei?: boolean
}

const livre = (estado: EstadoDoCampo['estado'], tom: EstadoDoCampo['tom'], texto: string | null): EstadoDoCampo => ({
  estado,
  tom,
  texto,
  editavel: true,
})
const travado = (estado: EstadoDoCampo['estado'], texto: string): EstadoDoCampo => ({
  ...livre(estado, 'gerenciado', texto),
  editavel: false,
})

/**
 * The order of the tests is the rule: first Central off, then access without lock, then lock.
 * Within the lock, an adjustment made in the document wins over the stamp, and an inherited stamp
 * wins over the notice of a Central turned back on.
 */
export function seloDoCampo({ marca, selo, ajustadoNoDocumento, nuncaGravado, divergeDaLei }: Campo): EstadoDoCampo {
  const { acesso, trava, ativadaEm, motivo } = lerMarcaDaCentral(marca)
  const dia = diaBr(selo?.em)
  // Both flags must be off. With the lock on and access off, the field still goes to the locked
  // states below.
  if (!acesso && !trava) {
    // An earlier publication comes before the comparison with the law, so state 5 hides 4b and 4
    // when there is a recognised stamp.
    if (ativadaEm && ['congelado', 'publicado', 'herdado'].includes(selo?.estado ?? ''))
      return livre('5', 'aviso', `Última publicação do contador${dia && ` (${dia})`} — a Central está desligada.`)
    if (nuncaGravado) return livre('4b', 'neutro', 'Valor de fábrica, acompanha a lei. Ninguém alterou este campo.')
    // nuncaGravado and divergeDaLei matter only in this block; once access or the lock is on, they
    // are ignored.
    return divergeDaLei ? livre('4', 'aviso', 'Este valor é diferente do da lei na data.') : livre('1', 'neutro', null)
  }
  if (!trava) return livre('2', 'aviso', 'O contador está conferindo este valor. Se você alterar, ele verá a mudança.')
  if (ajustadoNoDocumento) return travado('6', 'Ajustado só neste documento (a regra do contador continua a mesma).')
  if (selo?.estado === 'herdado')
    return travado('3', `Herdado — ainda não conferido pelo contador${dia && ` (desde ${dia})`}.`)
  const gerenciado = `Gerenciado pelo Contador${dia && ` — vale desde ${dia}`}.`
  return motivo === 'trava-religada'
    ? travado('7', `${gerenciado} A Central foi religada sem divergência.`)
    : travado('3', gerenciado)
}

/** Nulo com a Central desligada: não há contador a quem pedir. */
export function estadoDaFaixa({ acesso, trava }: MarcaDaCentral): { estado: '2' | '3'; texto: string } | null {
  // The lock is tested first, so it gives state 3 with or without access.
  if (trava)
    return { estado: '3', texto: `Os campos fiscais desta tela são do contador, na ${NOME_DA_CENTRAL_CONTABIL}.` }
  return acesso
    ? {
        estado: '2',
        texto: 'O contador está conferindo os campos fiscais desta tela. Por enquanto, a equipe os edita.',
      }
    : null
}

export const SOLICITAR_AJUSTE = 'Solicitar ajuste ao contador'
