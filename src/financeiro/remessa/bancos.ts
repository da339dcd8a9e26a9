import type { PadroesDoBanco } from './tipos'

const FEBRABAN: PadroesDoBanco = { versaoArquivo: '103', versaoLote: '046', tipoServico: '20', formaLancamento: '45' }

const banco = (codigo: string, nome: string, padroes?: Partial<PadroesDoBanco>) => ({
  ...{ codigo, nome },
  ...FEBRABAN,
  ...padroes,
})

/** O primeiro empresta os padrões ao banco que não está aqui. */
export const BANCOS_DE_REMESSA = [
  banco('001', 'Banco do Brasil'),
  banco('033', 'Santander', { versaoArquivo: '060', versaoLote: '031' }),
  banco('077', 'Inter'),
  banco('104', 'Caixa Econômica Federal'),
  banco('237', 'Bradesco'),
  banco('341', 'Itaú', { versaoArquivo: '080', versaoLote: '040' }),
  banco('748', 'Sicredi'),
  banco('756', 'Sicoob'),
] as const

export const bancoDaRemessa = (codigo: string) => BANCOS_DE_REMESSA.find(banco => banco.codigo === codigo)

export const nomeDoBancoDaRemessa = (codigo: string): string => bancoDaRemessa(codigo)?.nome ?? codigo
