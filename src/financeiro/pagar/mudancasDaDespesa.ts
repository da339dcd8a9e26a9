/*
 * Turns an edit of an expense into history entries with a label, the old value and the new one.
 * The fields that changed come from camposAlterados; those that hold an id are written by name
 * through nomeDe, and the others go through a table that pairs each label with its way of writing
 * the value.
 */
import { diaBr } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Mudanca } from '@/data/lancamentos/trilhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { camposAlterados } from './camposAGravar'

type Escrever = (valor: unknown) => string

const comoEsta: Escrever = valor => String(valor ?? '')
/**
 * A missing amount is written as zero, not as a blank.
 */
const emReais: Escrever = valor => formatarCentavos(Number(valor ?? 0))
const emDia: Escrever = valor => diaBr(valor)
/** Longo demais para a linha do histórico: só se diz que mudou. */
const soQueMudou: Escrever = () => ''

/**
 * These fields store ids, so their values need a name from the caller before they can be read.
 */
const CADASTROS_DA_DESPESA = {
  categoriaId: 'Categoria',
  postoId: 'Posto',
  centroCustoId: 'Centro de custo',
  empresaId: 'Empresa',
} as const

export type CadastroDaDespesa = keyof typeof CADASTROS_DA_DESPESA
export type NomeNoCadastro = (campo: CadastroDaDespesa, id: string) => string | undefined

/**
 * A changed field found neither here nor among the registers gives no history entry. Add it here
 * if people should read about it.
 */
const ESCRITOS: Partial<Record<keyof Despesa, [rotulo: string, escrever: Escrever]>> = {
  descricao: ['Descrição', comoEsta],
  fornecedorNome: ['Fornecedor', comoEsta],
  fornecedorDocumento: ['CNPJ ou CPF', comoEsta],
  referencia: ['Nº da nota ou do boleto', comoEsta],
  valorCentavos: ['Valor', emReais],
  descontoCentavos: ['Desconto', emReais],
  dataCompetencia: ['Competência', emDia],
  dataVencimento: ['Vencimento', emDia],
  previstoPara: ['Pagar em', emDia],
  formaPagamento: ['Forma de pagamento', comoEsta],
  linhaDigitavel: ['Linha digitável do boleto', comoEsta],
  rateio: ['Divisão do valor', soQueMudou],
  observacao: ['Observação', soQueMudou],
  anexoUrl: ['Anexo', soQueMudou],
}

/**
 * Narrows the field's type, so that its value can be passed to nomeDe as an id.
 */
const ehCadastro = (campo: string): campo is CadastroDaDespesa => campo in CADASTROS_DA_DESPESA

/** O que uma edição muda numa conta a pagar, como se lê no histórico dela. */
export function mudancasDaDespesa(atual: Despesa, campos: Partial<Despesa>, nomeDe: NomeNoCadastro): Mudanca[] {
  const alterados = camposAlterados(atual, campos)
  return alterados.flatMap(campo => {
    if (ehCadastro(campo)) {
      // An empty id becomes empty text, and an id without a known name is shown as it is, so the
      // change is still recorded.
      const [de, para] = [atual[campo], campos[campo]].map(id => (id ? (nomeDe(campo, id) ?? id) : ''))
      return { campo: CADASTROS_DA_DESPESA[campo], de: de!, para: para! }
    }
    // Moving both dates gives one entry, "Vencimento"; moving previstoPara alone gives "Pagar em".
    const escrito = ESCRITOS[campo]
    // O dia de pagar segue o vencimento.
    if (!escrito || (campo === 'previstoPara' && alterados.includes('dataVencimento'))) return []
    const [rotulo, escrever] = escrito
    return { campo: rotulo, de: escrever(atual[campo]), para: escrever(campos[campo]) }
  })
}
