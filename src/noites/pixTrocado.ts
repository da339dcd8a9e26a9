import type { Prestador } from '@/eventos/tipos'

export const DIAS_DE_CUIDADO_COM_O_PIX = 15

/** Uma chave trocada pelo link há pouco pede uma ligação antes de pagar. */
export function pixTrocadoHaPouco(
  prestador: Pick<Prestador, 'pixAlteradoPeloLink'> | undefined,
  agora = Date.now(),
): boolean {
  const passou = agora - Date.parse(prestador?.pixAlteradoPeloLink?.em ?? '')
  return passou >= 0 && passou < DIAS_DE_CUIDADO_COM_O_PIX * 86_400_000
}
