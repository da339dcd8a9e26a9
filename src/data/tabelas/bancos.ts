/** Os de uso mais comum, pelo código de compensação. */
export const BANCOS: Readonly<Record<string, string>> = {
  '001': 'Banco do Brasil',
  '004': 'Banco do Nordeste',
  '033': 'Santander',
  '041': 'Banrisul',
  '070': 'BRB',
  '077': 'Inter',
  '104': 'Caixa Econômica Federal',
  '208': 'BTG Pactual',
  '237': 'Bradesco',
  '260': 'Nubank',
  '336': 'C6 Bank',
  '341': 'Itaú',
  '422': 'Safra',
  '748': 'Sicredi',
  '756': 'Sicoob',
}

/** O banco que a tabela não tem chama-se pelo código. */
export const nomeDoBanco = (codigo: string): string => (Object.hasOwn(BANCOS, codigo) ? BANCOS[codigo]! : codigo)
