/**
 * Refuses a reason with fewer than five non-whitespace characters: "a b c" counts as 3.
 */
export const MINIMO_DA_RECUSA = 5

export const MAXIMO_DA_RECUSA = 500

export const validarMotivoDaRecusa = (texto = ''): string | null =>
  texto.replace(/\s/g, '').length < MINIMO_DA_RECUSA
    ? `Escreva o motivo da recusa (pelo menos ${MINIMO_DA_RECUSA} letras) — quem pediu vai ler.`
    : null
