/*
 * Assigns invoices to the collector found in the client's preference, to filter them, list the
 * collectors or add up portfolios. The invoice itself carries no collector here: the path is
 * clienteId, then client, then lerPreferenciaDeCobranca. Changing a client's preference therefore
 * moves that client's invoices as well.
 */
import { lerPreferenciaDeCobranca } from '@/cadastro/clientes/preferencias'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import { faturaVencida } from '../fatura/vencimento'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

type ComCobranca = Pick<Cliente, 'id' | 'cobranca'>
type Cobrador = { uid: string; nome: string }

const SEM_COBRADOR: Cobrador = { uid: '', nome: 'Sem cobrador' }

const cobradorDoCliente = (cliente: ComCobranca | null | undefined): Cobrador | null =>
  lerPreferenciaDeCobranca(cliente?.cobranca).cobrador

/** O filtro é "" (todos), "sem", "meus" ou o uid de um cobrador. */
export function passaNoFiltroDeCobrador(
  fatura: Pick<Fatura, 'clienteId'>,
  filtro: string,
  clientesPorId: ReadonlyMap<string, ComCobranca>,
  meuUid: string | null | undefined,
): boolean {
  if (!filtro) return true
  const cobrador = cobradorDoCliente(clientesPorId.get(fatura.clienteId))
  if (filtro === 'sem') return !cobrador
  // With 'meus' and a null or undefined meuUid nothing matches, so the filter shows no invoice
  // instead of all of them.
  return !!cobrador && cobrador.uid === (filtro === 'meus' ? meuUid : filtro)
}

export function cobradoresDisponiveis(dados: {
  eu?: Partial<Cobrador> | null
  clientes: readonly ComCobranca[]
  equipe?: readonly Partial<Cobrador>[]
}): Cobrador[] {
  const porUid = new Map<string, Cobrador>()
  // Order matters: the first entry with a given uid stays, so the name in eu beats the one in a
  // client's preference, which beats the team's.
  for (const candidato of [dados.eu, ...dados.clientes.map(cobradorDoCliente), ...(dados.equipe ?? [])]) {
    // Candidates go through the same reader as stored preferences, and those it gives no collector
    // for are skipped.
    const { cobrador } = lerPreferenciaDeCobranca({ cobrador: candidato })
    if (cobrador && !porUid.has(cobrador.uid)) porUid.set(cobrador.uid, cobrador)
  }
  return [...porUid.values()].sort((a, b) => compararTexto(a.nome, b.nome))
}

export function carteiraDosCobradores(faturas: readonly Fatura[], clientes: readonly ComCobranca[], hoje: Dia) {
  const nova = (cobrador: Cobrador) => ({
    ...cobrador,
    clientes: new Set<string>(),
    faturas: 0,
    vencidoCentavos: 0,
    aVencerCentavos: 0,
  })
  const carteiras = new Map<string, ReturnType<typeof nova>>()
  const clientesPorId = mapaPorId(clientes)
  // Finds or opens the portfolio and also records the client in it. The Set counts a client once,
  // however many invoices it has.
  function carteiraDe(clienteId: string) {
    const cobrador = cobradorDoCliente(clientesPorId.get(clienteId)) ?? SEM_COBRADOR
    const carteira = carteiras.get(cobrador.uid) ?? nova(cobrador)
    carteiras.set(cobrador.uid, carteira)
    carteira.clientes.add(clienteId)
    return carteira
  }
  // Opens portfolios for collectors whose clients owe nothing. Clients without a collector appear
  // only through an invoice with a balance, in the loop below.
  for (const cliente of clientes) if (cobradorDoCliente(cliente)) carteiraDe(cliente.id)
  for (const fatura of faturas) {
    const saldo = saldoEmAbertoDaFatura(fatura, hoje)
    if (saldo <= 0) continue
    const carteira = carteiraDe(fatura.clienteId)
    carteira.faturas++
    carteira[faturaVencida(fatura, hoje) ? 'vencidoCentavos' : 'aVencerCentavos'] += saldo
  }
  // The Set becomes its size, then the order is: entries without a uid last, larger overdue amount
  // first, name as the tie-break.
  return [...carteiras.values()]
    .map(carteira => ({ ...carteira, clientes: carteira.clientes.size }))
    .sort(
      (a, b) =>
        Number(!a.uid) - Number(!b.uid) || b.vencidoCentavos - a.vencidoCentavos || compararTexto(a.nome, b.nome),
    )
}
