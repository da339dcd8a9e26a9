import { atualizarLido, setItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import type { ConfigDoPainel } from './tipos'

/** Cada parte entra inteira: juntada à que está lá, voltaria o painel próprio que se tirou de um papel. */
export async function gravarConfigDoPainel(partes: Partial<ConfigDoPainel>): Promise<void> {
  const antes = await lerVersaoAnterior('config', 'painel')
  if (antes) await atualizarLido('config', 'painel', partes, antes)
  else await setItem('config', 'painel', partes)
}
