/**
 * Os navegadores mais antigos em que o sistema se abre: os últimos que um Android 6, um Windows 7 e um iPhone 6s recebem. Antes
 * deles não há `@layer`, e nenhuma regra da folha de estilo valeria.
 */
export const NAVEGADORES = { chrome: '99', safari: '15.4' } as const

/** Até onde a construção traduz o que um navegador lê. O que lhe falta chamar está em `src/shell/inicio/oQueFaltaAoNavegador.ts`. */
export const ALVO_DA_PAGINA: string[] = [
  'es2022',
  ...Object.entries(NAVEGADORES).map(([nome, versao]) => nome + versao),
]
