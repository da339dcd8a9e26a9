import { serveDeId } from '@nuvem/comum/caminhos'
import { z } from 'zod'

/** O id entra no caminho do registro: com uma barra, apontaria para outro. */
export const umId = z.string().refine(serveDeId)

/** Vazio, não é nenhum. */
export const umIdOuVazio = umId.or(z.literal(''))
