/*
 * Turns the identifying fields of a punch into one text and shortens its SHA-256 to a printable
 * code.
 */
import { sha256Hex } from '@/data/texto/sha256'
import type { Ponto } from '../tipos'

type Assinado = Pick<Ponto, 'nsr' | 'funcionarioId' | 'funcionarioIdOriginal' | 'data' | 'tipo'>

/**
 * The original employee id wins when present, so changing funcionarioId alone leaves the hash as
 * it was.
 */
export const textoDoHash = ({ nsr, funcionarioId, funcionarioIdOriginal, data, tipo }: Assinado): string =>
  [nsr, funcionarioIdOriginal ?? funcionarioId, data, tipo].join('|')

/**
 * Keeps 24 of the 64 hex digits, that is 96 bits.
 */
export const encurtarHash = (sha256: string): string => sha256.slice(0, 24).toUpperCase()

export const hashDaBatida = async (texto: string): Promise<string> => encurtarHash(await sha256Hex(texto))
