/*
 * Gathers what the price adjustment letter prints and hands it to the paper's builder. Client and
 * issuing company are both resolved as of the adjustment's date, not from the contract's current
 * fields.
 */
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { empresaQueEmite } from '../../cobrar/recebimento'
import { papelCartaDeReajuste } from '../../papeis/papelCartaDeReajuste'
import type { Contrato, ReajusteDoContrato } from '../../tipos'
import { contratoNoMes } from '../contratoNoMes'

/** De quem tinha o contrato quando se reajustou: os preços de antes não se mandam a quem veio depois. */
export function cartaDoReajuste(
  reajuste: ReajusteDoContrato,
  contrato: Contrato,
  { clientes, empresas }: { clientes: readonly Pick<Cliente, 'id' | 'nome'>[]; empresas: readonly Empresa[] },
) {
  // If the client was X until 2027-12-31, a letter for 2027-03-10 names X even when reopened after
  // the handover. An id absent from the register prints a dash.
  const { clienteId, empresaId } = contratoNoMes(contrato, reajuste.em)
  return papelCartaDeReajuste({
    clienteNome: clientes.find(({ id }) => id === clienteId)?.nome ?? '—',
    contratoNumero: contrato.numero,
    contratoDescricao: contrato.descricao,
    indice: reajuste.indice,
    percentual12m: reajuste.percentualPct,
    aPartirDe: reajuste.em,
    valorAtualCentavos: reajuste.deCentavos,
    valorNovoCentavos: reajuste.paraCentavos,
    marca: marcaDoPapelFinanceiro(empresaQueEmite({ empresaId, competencia: reajuste.em }, empresas)),
  })
}
