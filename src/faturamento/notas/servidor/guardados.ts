/*
 * Keeps in one place the paths of a note and its XMLs, along with the two transactional accesses:
 * the notes of an invoice and the next DPS number. The XMLs live in a collection apart from the
 * notes, under the same id.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { NotaFiscalServico as Nota } from '../../tipos'
import { contadorDaDps } from '../novaNota'
import type { RascunhoDaNota } from '../tipos'

/** Ninguém os lê pela página: os arquivos saem por `nfseAcao`. */
export interface XmlsDaNota {
  /**
   * Written before sending, so it can exist without `nfse`; its presence means a submission may
   * have gone out.
   */
  dps?: string
  nfse?: string
}

export const caminhoDaNota = (raiz: string, id: string) => `${raiz}/notas_fiscais/${id}` as const

export const caminhoDosXmls = (raiz: string, id: string) => `${raiz}/notas_fiscais_xml/${id}` as const

export const notasDaFatura = (t: Transacao, raiz: string, faturaId: string): Promise<Nota[]> =>
  t.buscar<Nota>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', faturaId]] })

/**
 * Taking the number inside the caller's transaction ties it to the write that uses it.
 */
export const proximaDps = (t: Transacao, raiz: string, nota: Omit<RascunhoDaNota, 'tomador'>): Promise<number> =>
  t.proximoNumero(`${raiz}/notas_fiscais_contadores/${contadorDaDps(nota)}`)
