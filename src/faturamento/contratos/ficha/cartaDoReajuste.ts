import type { Cliente, Empresa } from '@/cadastro/tipos'
import { papelCartaDeReajuste } from '@/financeiro/papeis/papelCartaDeReajuste'
import type { Contrato, ReajusteDoContrato } from '../../tipos'
import { contratoNoMes } from '../contratoNoMes'

/** De quem tinha o contrato quando se reajustou: os preços de antes não se mandam a quem veio depois. */
export function cartaDoReajuste(
  reajuste: ReajusteDoContrato,
  contrato: Contrato,
  { clientes, empresas }: { clientes: readonly Pick<Cliente, 'id' | 'nome'>[]; empresas: readonly Empresa[] },
) {
  const { clienteId, empresaId } = contratoNoMes(contrato, reajuste.em)
  const empresa = empresas.find(({ id }) => id === empresaId) ?? empresas[0]
  return papelCartaDeReajuste({
    clienteNome: clientes.find(({ id }) => id === clienteId)?.nome ?? '—',
    contratoNumero: contrato.numero,
    contratoDescricao: contrato.descricao,
    indice: reajuste.indice,
    percentual12m: reajuste.percentualPct,
    aPartirDe: reajuste.em,
    valorAtualCentavos: reajuste.deCentavos,
    valorNovoCentavos: reajuste.paraCentavos,
    marca: {
      empresa: empresa?.nome || 'Empresa',
      cor: '#4f46e5',
      sublinha: empresa?.cnpj ? `CNPJ ${empresa.cnpj}` : null,
    },
  })
}
