/*
 * Writes to config/faturamento one start month confirmed for several companies at once, each id
 * receiving the same month, author and instant, then returns the sentence to show.
 */
import type { Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { setItem } from '@/data/gravacao/itens'
import type { Quem } from '../aprovar/tipos'

export async function confirmarInicio(empresaIds: readonly string[], competencia: Mes, quem: Quem): Promise<string> {
  const confirmado = { competencia, porUid: quem.uid, porNome: quem.nome, em: agoraEmISO() }
  await setItem('config', 'faturamento', {
    inicioNoSistema: Object.fromEntries(empresaIds.map(id => [id, confirmado])),
  })
  return 'Início do faturamento confirmado.'
}
