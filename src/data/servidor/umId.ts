import { z } from 'zod'

/** O id entra no caminho do registro: com uma barra, apontaria para outro. */
export const umId = z.string().regex(/^[\w-]{1,300}$/)
