import type { Prestador } from '@/cadastro/prestador'
import { agoraEmMs } from '@/data/calendario/fuso'

export const DIAS_DO_AVISO_DE_PIX = 15
const DIA_MS = 86_400_000

/** Uma chave trocada pelo link há pouco pode não ser da pessoa: antes de pagar, pergunta-se. */
export function pixTrocadoHaPouco(
  prestador: Pick<Prestador, 'pixAlteradoPeloLink'> | null | undefined,
  agora = agoraEmMs(),
) {
  const passou = agora - Date.parse(prestador?.pixAlteradoPeloLink?.em ?? '')
  return passou >= 0 && passou < DIAS_DO_AVISO_DE_PIX * DIA_MS
}
