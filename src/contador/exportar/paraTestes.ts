import { chaveDoDePara } from '../valores/dePara'

/** Um valor já publicado, em vigor desde sempre, com a conta do escritório de uma categoria. */
export const deParaPublicado = (
  publicadoPorUid: string,
  empresaId: string,
  categoria: string,
  conta_do_escritorio: string,
) => ({
  publicadoPorUid,
  empresaId,
  chave: chaveDoDePara(categoria),
  unidade: 'tabela',
  valor: { conta_do_escritorio },
  escopo: { tipo: 'cnpj', id: empresaId },
  dimensoes: {},
  vigencia: { inicio: '2000-01-01', fim: null },
  situacao: 'publicado',
  seq: 1,
  loteId: 'de-para',
})
