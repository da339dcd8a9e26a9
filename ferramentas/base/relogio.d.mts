/** Adianta o relógio deste processo, que continua andando; as esperas não mudam. */
export function deslocarRelogio(ms: number): void
export function agoraDeVerdade(): number
