import type { NotaFiscalServico } from '../tipos'

const DE_PE = ['autorizada', 'cancelamento_indeferido', 'em_analise_fiscal']

/** Existe para o fisco: não é de teste, e nenhum cancelamento dela foi aceito. */
export const notaQueVale = ({ ambiente, situacao }: NotaFiscalServico): boolean =>
  ambiente !== 'homologacao' && DE_PE.includes(situacao)
