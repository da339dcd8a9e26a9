/** Chaves que mudaram de nome, e os nomes do menu que as pessoas digitam no endereço: os links antigos continuam abrindo. */
export const CHAVE_DE_AGORA: Readonly<Record<string, string>> = {
  inicio: 'dashboard',
  colaboradores: 'funcionarios',
  'contas-a-pagar': 'despesas',
  auditoria: 'logs',
}

export const chaveDeAgora = (key: string): string | undefined =>
  Object.hasOwn(CHAVE_DE_AGORA, key) ? CHAVE_DE_AGORA[key] : undefined
