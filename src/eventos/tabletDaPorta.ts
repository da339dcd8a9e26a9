import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import type { Ator } from '@/sessao/permissoes/ator'

/** O relógio de um tablet se acerta pelo servidor, e ainda assim erra um pouco. */
const FOLGA_DO_RELOGIO_MS = 5 * 60_000

/** A casa em cuja porta este tablet fica; nulo para quem não é um deles. */
export const casaDoTablet = ({ role, perfil }: Ator): string | null =>
  (role === 'Dispositivo' && perfil?.eventoLocalId) || null

export const ehDoTabletDaCasa = (quem: Ator, { depois }: MudancaDeDocumento): boolean =>
  !!depois && casaDoTablet(quem) !== null && depois.localId === casaDoTablet(quem)

/** O instante de algo que já aconteceu; nulo para o que não se lê, ou ainda não chegou. */
export function aconteceuEm(em: unknown): number | null {
  const ms = typeof em === 'string' ? Date.parse(em) : Number.NaN
  return ms <= Date.now() + FOLGA_DO_RELOGIO_MS ? ms : null
}
