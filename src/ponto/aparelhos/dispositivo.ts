import { tabletLigado } from '@/sessao/permissoes/perfil'
import type { DispositivoPareado } from '../tipos'

/** Sem 0, O, 1 e I, que se confundem ao digitar. São 32: cada byte sorteado dá uma letra sem viés. */
const LETRAS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const TAMANHO = 8

const sortear = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(TAMANHO)), byte => LETRAS[byte % LETRAS.length]).join('')

export const novoDeviceId = (): string => sortear()
export const novoCodigoDePareamento = (): string => sortear()

/** O ID ou o código, do jeito que se comparam. */
export const comoSePareia = (digitado: string): string => digitado.trim().toUpperCase()
export const ehDeviceId = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^[A-Z0-9][A-Z0-9-]{3,39}$/.test(valor)

export const ehRelogioDePonto = ({ tipo }: Pick<DispositivoPareado, 'tipo'>): boolean => tipo !== 'eventos'
export const estaAtivo: (dispositivo: Pick<DispositivoPareado, 'ativo'> | null) => boolean = tabletLigado
