import type { Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { contadorDasFaturas } from '../emitir/contadorDasFaturas'
import type { Fatura } from '../tipos'

/** Os campos de quem sai agora. Cada empresa tem a sua sequência, e o número só se gasta se o commit entrar. */
export async function numerarFatura(t: Transacao, raiz: string, empresaId: string | undefined) {
  const numero = String(await t.proximoNumero(`${raiz}/${contadorDasFaturas(empresaId).join('/')}`))
  return { status: 'Emitida', numero, numeradaEm: agoraEmISO(), dataEmissao: hoje() } satisfies Partial<Fatura>
}
