import type { Despesa } from '@/data/lancamentos/despesa'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import type { FaturaDeEvento } from '@/eventos/tiposDaNoite'
import type { Fatura } from '@/faturamento/tipos'

export const FATURAS_DOS_EVENTOS = 'eventos_faturas'

export type FaturaGuardada = Fatura | FaturaDeEvento
export type TituloGuardado = FaturaGuardada | Despesa

/** A fatura que cobra as noites a uma casa fica com a forma da dos contratos; os outros títulos, como estão. */
export const tituloDaColecao = <T extends Fatura | Despesa>(colecao: string, guardado: T | FaturaDeEvento) =>
  colecao === FATURAS_DOS_EVENTOS ? faturaDeEventoComoFatura(guardado as FaturaDeEvento) : (guardado as T)
