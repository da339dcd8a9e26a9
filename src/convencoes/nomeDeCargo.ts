import { normalizarTexto } from '../data/texto/basico'

/** Dois cargos são o mesmo quando esta forma é igual: "Vigilante/Líder" e "vigilante lider". */
export const normalizarNomeDeCargo = (nome: unknown): string =>
  normalizarTexto(nome)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()
