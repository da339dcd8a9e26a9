/**
 * O relógio do negócio, um só para todas as empresas de um servidor: vale este, e não o do aparelho. Nas ferramentas que correm das
 * fontes não há `import.meta.env`.
 */
export const FUSO_DO_NEGOCIO: string = (import.meta.env ?? process.env).VITE_FUSO || 'America/Sao_Paulo'
