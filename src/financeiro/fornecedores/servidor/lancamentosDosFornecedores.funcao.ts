/*
 * Sums expenses by supplier on the server and lists the typed names that have no registered
 * supplier. Expenses arrive page by page, and only those that mention a supplier and belong to the
 * requested company are kept.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Despesa } from '@/data/lancamentos/despesa'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { ehDoFinanceiro } from '../../direitos'
import { nomesSoltos, resumoDosLancamentos } from '../listaDeFornecedores'

/** O gasto é o de sempre: soma-se aqui, para a página não receber anos de contas. */
export default funcao({
  entrada: z.object({ empresaId: z.string().max(200) }),
  quem: ehDoFinanceiro,
  async executar({ empresaId }, { banco, ator }) {
    const despesas: Despesa[] = []
    // The person's own limits go into the query, apart from the company filter applied to each
    // page.
    const busca = { filtros: limitesDaPessoa('despesas', ator) }
    for await (const pagina of banco.paginas<Despesa>(`orgs/${ator.orgId}/despesas`, busca))
      despesas.push(
        ...pagina.filter(uma => (uma.fornecedorId || uma.fornecedorNome) && passaNaEmpresa(uma.empresaId, empresaId)),
      )
    // Expenses without an id fall under '', which gets no summary but still feeds `soltos`.
    const porFornecedor = [...agruparPor(despesas, ({ fornecedorId }) => fornecedorId ?? '')]
    return {
      resumos: porFornecedor.flatMap(([id, suas]) => (id ? { id, ...resumoDosLancamentos(suas) } : [])),
      soltos: nomesSoltos(despesas),
    }
  },
})
