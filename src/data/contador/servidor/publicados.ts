/*
 * Reads from the database the organisation's mark and its published values, both through the
 * reader received.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { lerMarcaDaCentral, type MarcaDaCentral } from '../marcaDaCentral'
import { VALORES, type ValorDoContador } from '../valorDoContador'

/**
 * Asks for just the two read methods, so code that receives a Leitor cannot write through it.
 */
export type Leitor = Pick<Banco, 'ler' | 'buscar'>

export const marcaDoAmbiente = async (leitor: Leitor, orgId: string): Promise<MarcaDaCentral> =>
  lerMarcaDaCentral((await leitor.ler<{ centralContador?: unknown }>(`orgs/${orgId}`))?.centralContador)

export const valoresPublicados = (leitor: Leitor, orgId: string): Promise<ValorDoContador[]> =>
  leitor.buscar<ValorDoContador>(`orgs/${orgId}/${VALORES}`, { filtros: [['situacao', '==', 'publicado']] })
