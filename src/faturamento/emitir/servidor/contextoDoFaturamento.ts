/*
 * Gathers what an issuing request needs to know about one environment: five independent reads go
 * out together and are folded into a single context. The issuing function loads it once, outside
 * the transactions, and hands the same object to the desk opened for each item.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { baseComOContador } from '@/data/contador/linhasPublicadas'
import { marcaDoAmbiente, valoresPublicados } from '@/data/contador/servidor/publicados'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { lerServicosFiscais } from '../../fiscal/lerServicosFiscais'
import type { ContextoDoFaturamento } from '../aFaturar'

/** Uma vez por pedido: vale para todas as faturas dele. */
export async function lerContextoDoFaturamento(banco: Banco, ambiente: string): Promise<ContextoDoFaturamento> {
  // The destructuring follows the order of the calls, so the two lists change together. One failed
  // read rejects the whole context, before an item is tried.
  const [base, marca, valores, fiscal, dp] = await Promise.all([
    baseDoAmbiente(banco, ambiente),
    marcaDoAmbiente(banco, ambiente),
    valoresPublicados(banco, ambiente),
    banco.ler(`orgs/${ambiente}/config/servicos_fiscais`),
    banco.ler<NonNullable<FeriadosDoAmbiente>>(`orgs/${ambiente}/config/dp`),
  ])
  return {
    centralLigada: marca.acesso,
    config: lerServicosFiscais(fiscal),
    fonte: baseComOContador(base, valores),
    calendarioUtil: calendarioDoPosto(null, dp),
  }
}
