import type { AlcadasDePagamento } from './aprovar/alcadas'
import type { ParametrosDoCaixa } from './caixa/parametros'
import type { RegraDeCategoria } from './conciliacao/extratos/categorizacaoAuto'
import type { CategoriaFinanceira } from './plano/planoDeContas'

declare module '@/cadastro/parametros' {
  /** O que o financeiro guarda nos ajustes do departamento pessoal. */
  interface ParametrosDoDp {
    caixinha?: Partial<ParametrosDoCaixa>
    compras?: AlcadasDePagamento
    /** Só o que a empresa mudou no plano de contas. */
    categoriasFinanceiras?: CategoriaFinanceira[]
    regrasDeCategoria?: RegraDeCategoria[]
  }
}
