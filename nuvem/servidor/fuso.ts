export const ZONA = 'America/Sao_Paulo'

// Escreve o dia como "2026-12-27".
const DIA = new Intl.DateTimeFormat('sv-SE', { timeZone: ZONA })

export const diaEmSaoPaulo = (ms = Date.now()): string => DIA.format(ms)
