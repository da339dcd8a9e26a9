import { agruparPor } from '@/data/empresa/agruparPor'
import type { LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { normalizarTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'

type Identidade = Pick<LancamentoDaDespesa, 'fornecedorId' | 'fornecedorDocumento' | 'fornecedorNome' | 'descricao'>

const IDENTIDADES: ((conta: Identidade) => string | undefined)[] = [
  ({ fornecedorId }) => fornecedorId,
  ({ fornecedorDocumento }) => limparDocumento(fornecedorDocumento),
  ({ fornecedorNome }) => normalizarTexto(fornecedorNome).trim(),
]

export const dizOFornecedor = (conta: Identidade): boolean => IDENTIDADES.some(de => de(conta))

/** Quem não escreve o fornecedor chama quase sempre o mesmo nome à mesma conta. */
const pelaDescricao = (conta: Identidade) =>
  dizOFornecedor(conta) ? undefined : normalizarTexto(conta.descricao).trim()
const TODAS = [...IDENTIDADES, pelaDescricao]

/** Decide a identidade mais forte que as duas contas têm. */
export function mesmoFornecedor(uma: Identidade, outra: Identidade): boolean {
  const identidade = TODAS.find(de => de(uma) && de(outra))
  return !!identidade && identidade(uma) === identidade(outra)
}

/** De muitas contas, as do fornecedor de uma, sem comparar todas com todas. */
export function procuradorPorFornecedor<C extends Identidade>(contas: readonly C[]): (conta: Identidade) => C[] {
  const indices = TODAS.map(de => ({ de, contas: agruparPor(contas, de) }))
  return conta => {
    const parecidas = indices.flatMap(indice => (indice.de(conta) && indice.contas.get(indice.de(conta))) || [])
    return [...new Set(parecidas)].filter(outra => mesmoFornecedor(conta, outra))
  }
}
