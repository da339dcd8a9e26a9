/*
 * Gathers, through one transaction, the contract and what surrounds it: invoices, measurements,
 * clients, endings, locks and working-day calendar. The contract is returned as its endings leave
 * it, not as stored. Callers pass the result on whole, so their decisions rest on the same
 * reading. A contract that does not exist gives null, and nothing else is read.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Cliente } from '@/cadastro/tipos'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { Travas } from '../../fechamento/travaFaturamento'
import type { Medicao } from '../../medir/tipos'
import type { Contrato, Fatura } from '../../tipos'
import { clientesQueTeve } from '../contratoNoMes'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from '../contratoSituacao'
import { idDaFaturaAutomatica } from '../faturamentoRecorrente'

/** Tudo o que decide a fatura de um mês, lido na transação que a cria: quem chega depois já a encontra. */
export async function lerContratoNaMesa(t: Transacao, raiz: string, contratoId: string, meses: readonly Mes[]) {
  const contrato = await t.ler<Contrato>(`${raiz}/contratos/${contratoId}`)
  if (!contrato) return null
  const dele = <T>(colecao: string) =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [['contratoId', '==', contratoId]] })
  const faturas: Fatura[] = await dele<Fatura>('faturas')
  for (const mes of meses) {
    // Ligada depois a outro contrato, a automática continua ocupando o id.
    const automatica = await t.ler<Fatura>(`${raiz}/faturas/${idDaFaturaAutomatica(contratoId, mes)}`)
    // One that still has this `contratoId` came with the query above; adding it here would list it
    // twice.
    if (automatica && automatica.contratoId !== contratoId) faturas.push(automatica)
  }
  const clientes: Cliente[] = []
  for (const clienteId of clientesQueTeve(contrato)) {
    // An empty id or a client no longer stored is skipped, so `clientes` may be shorter than the
    // list of ids.
    const cliente = clienteId ? await t.ler<Cliente>(`${raiz}/clientes/${clienteId}`) : null
    if (cliente) clientes.push(cliente)
  }
  // Read once for two uses: the locks and the holidays behind the working-day calendar.
  const cfgDp = await t.ler<NonNullable<Travas['cfgDp']> & FeriadosDoAmbiente>(`${raiz}/config/dp`)
  const travas: Travas = {
    cfgDp,
    cfgFat: await t.ler<NonNullable<Travas['cfgFat']>>(`${raiz}/config/faturamento`),
  }
  const encerramentos = await dele<EncerramentoDeContrato>('contratos_encerramentos')
  return {
    contrato: contratoAteOEncerramento(contrato, encerramentos),
    encerramentos,
    faturas,
    medicoes: await dele<Medicao>('medicoes'),
    clientes,
    calendarioUtil: calendarioDoPosto(null, cfgDp),
    travas,
    hoje: hoje(),
  }
}
