/*
 * Writes an address on one line in two passes: the pairs (street and number, city and state) are
 * joined first, then the groups.
 */
import type { EnderecoDoPosto } from '@/escalas/tipos'

type Partes = Partial<
  Pick<EnderecoDoPosto, 'logradouro' | 'numero' | 'complemento' | 'bairro' | 'municipio' | 'uf'>
> | null

/**
 * Blank parts leave with their separator: without a number, 'Rua A' gets no trailing comma.
 */
const juntar = (partes: readonly (string | undefined)[], separador: string): string =>
  partes
    .map(parte => parte?.trim())
    .filter(Boolean)
    .join(separador)

/** "Rua A, 10 — Bloco B — Centro — Rio de Janeiro/RJ". */
export const enderecoEmUmaLinha = (endereco: Partes | undefined): string =>
  juntar(
    [
      juntar([endereco?.logradouro, endereco?.numero], ', '),
      endereco?.complemento,
      endereco?.bairro,
      juntar([endereco?.municipio, endereco?.uf?.toUpperCase()], '/'),
    ],
    ' — ',
  )
