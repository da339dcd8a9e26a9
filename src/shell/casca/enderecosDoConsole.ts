/** As telas do console da equipe da plataforma. O painel dela mora no próprio "/console". */
const CAMINHOS: Readonly<Record<string, string>> = {
  'saas-clientes': '/console',
  'fluxo-de-dados': '/console/fluxo-de-dados',
}

export const chaveDoConsole = (key: string): boolean => Object.hasOwn(CAMINHOS, key)

/** O endereço que toma o lugar de "/app/" mais a chave; `busca` começa com "?" ou é vazia. */
export const enderecoDoConsole = (key: string, busca = ''): string => (CAMINHOS[key] ?? '/console') + busca
