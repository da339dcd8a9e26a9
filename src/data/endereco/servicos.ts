// Fora do navegador não há `import.meta.env`, e as regras desta pasta também rodam no servidor.
const ajustes: Partial<ImportMetaEnv> = import.meta.env ?? {}

/** Serviço público de CEP, que responde em /ws/{CEP}/json/. */
export const SERVICO_DE_CEP: string = ajustes.VITE_SERVICO_DE_CEP || 'https://viacep.com.br'

/** Busca pública em mapa de ruas, que responde em /search. */
export const SERVICO_DE_RUAS: string = ajustes.VITE_SERVICO_DE_RUAS || 'https://nominatim.openstreetmap.org'

/** Um serviço de fora que não responde não pode prender a tela. */
export const PRAZO_DOS_SERVICOS_MS = 10_000
