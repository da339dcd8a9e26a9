/*
 * Works out what changes on an invoice when the client attests its measurement: a due date counted
 * from the attestation, plus a correction entry when the visible date moves. It returns only the
 * fields to change, and an empty object when nothing applies.
 */
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { vencimentoAoEmitir } from '../contratos/vencimentoDoContrato'
import { ROTULOS_DOS_CAMPOS, textoDoCampoAlterado } from '../fatura/correcaoDaFatura'
import { comoLista } from '../fatura/leitura'
import { vencimentoEstimado } from '../fatura/vencimento'
import type { Fatura } from '../tipos'
import type { Medicao } from './tipos'

export const quemAtesta = ({ clienteNome }: Pick<Medicao, 'clienteNome'>): string => clienteNome || 'Cliente'

/** O prazo que se contava do atesto já tem de onde partir. Quem escreveu o vencimento, ou juntou a fatura a outras, decidiu-o. */
export function vencimentoPeloAtesto(fatura: Fatura, medicao: Medicao | null): Partial<Fatura> {
  const atesto = medicao?.atesto?.atestadoEm
  if (!atesto || !vencimentoEstimado(fatura)) return {}
  // An invoice without an issue date is calculated as if issued today.
  const vencimento = vencimentoAoEmitir(fatura, fatura.dataEmissao ?? hoje(), { atesto })
  const [de, para] = [fatura, vencimento].map(um => textoDoCampoAlterado('dataVencimento', um.dataVencimento))
  // The comparison uses the displayed text, so a recalculation that reads the same adds no
  // correction.
  if (de === para) return vencimento
  const mudancas = [{ campo: ROTULOS_DOS_CAMPOS.dataVencimento, de: de!, para: para! }]
  const correcao = { em: agoraEmISO(), por: quemAtesta(medicao), motivo: 'O cliente atestou a medição.', mudancas }
  return { ...vencimento, correcoes: [...comoLista(fatura.correcoes), correcao] }
}
