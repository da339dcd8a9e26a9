/*
 * Recomputes the second engine's descriptor from stored photos. filaDeRecomputo splits the faces
 * into those to process and those left out with a reason; recomputar then walks the queue one at a
 * time, using the calcular and gravar it is given, and returns the counts with a sentence for the
 * screen. A failure in one face is recorded and doesn't stop the others.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import type { BiometriaFacial } from '../../tipos'

type Rosto = Pick<BiometriaFacial, 'id'> & Partial<BiometriaFacial>

export type MotivoDeFicarFora = 'ja-tem-v2' | 'inativo' | 'sem-foto'

export interface FilaDeRecomputo<R extends Rosto> {
  fila: R[]
  fora: { id: string; nome: string; motivo: MotivoDeFicarFora }[]
  jaTem: number
}

export interface ResultadoDoRecomputo {
  processados: number
  gravados: number
  falhas: { id: string; nome: string; ok: false; motivo: string }[]
  /**
   * What still lacks a descriptor: the faces not reached plus the ones that failed.
   */
  restantes: number
  frase: string
}

const quemE = ({ id, nome }: Rosto) => ({ id, nome: nome || id })

/**
 * The order decides which reason wins: a retired face that already has the descriptor counts as
 * 'ja-tem-v2'. An empty descriptor counts as none, a missing ativo as active, and a photo of
 * blanks as no photo.
 */
function motivoDeFicarFora({ descriptorV2, ativo, fotoUrl }: Rosto): MotivoDeFicarFora | null {
  if (descriptorV2?.length) return 'ja-tem-v2'
  if (ativo === false) return 'inativo'
  return fotoUrl?.trim() ? null : 'sem-foto'
}

export function filaDeRecomputo<R extends Rosto>(rostos: readonly R[]): FilaDeRecomputo<R> {
  const fora = rostos.flatMap(rosto => {
    const motivo = motivoDeFicarFora(rosto)
    return motivo ? [{ ...quemE(rosto), motivo }] : []
  })
  // filter creates a new array, so the sort doesn't disturb the caller's. Ordering by id makes the
  // run's order independent of the order received.
  return {
    fila: rostos.filter(rosto => !motivoDeFicarFora(rosto)).sort((a, b) => (a.id < b.id ? -1 : 1)),
    fora,
    jaTem: fora.filter(({ motivo }) => motivo === 'ja-tem-v2').length,
  }
}

function fraseDoRecomputo({ processados, gravados, falhas, restantes }: Omit<ResultadoDoRecomputo, 'frase'>): string {
  if (!processados && !restantes) return 'Nada a recomputar — toda a base ativa com foto já tem o embedding novo.'
  const nomes = falhas.slice(0, 3).map(({ nome }) => nome)
  // Zero counts leave a 0 in the list, which the filter removes along with its sentence.
  return [
    `${gravados} de ${processados} recomputados.`,
    falhas.length && `${falhas.length} não deu: ${nomes.join(', ')}${falhas.length > 3 ? '…' : ''}.`,
    restantes && `Faltam ${restantes} — rodar de novo continua de onde parou.`,
  ]
    .filter(Boolean)
    .join(' ')
}

interface Recomputo<R> {
  fila: readonly R[]
  calcular: (rosto: R) => Promise<number[] | null | undefined>
  gravar: (rosto: R, descriptorV2: number[]) => Promise<void>
  aoAndar?: (processados: number, total: number, rosto: R) => void
  parar?: () => boolean
  pausaMs?: number
}

export async function recomputar<R extends Rosto>(pedido: Recomputo<R>): Promise<ResultadoDoRecomputo> {
  const { fila, calcular, gravar, aoAndar, parar, pausaMs = 40 } = pedido
  const falhas: ResultadoDoRecomputo['falhas'] = []
  let processados = 0
  for (const rosto of fila) {
    // Checked between faces, so a stop lets the current one finish and be written.
    if (parar?.()) break
    try {
      const descriptorV2 = await calcular(rosto)
      // Thrown inside the try so that a photo without a face joins the other failures.
      if (!descriptorV2?.length) throw new Error('rosto não encontrado na foto guardada')
      await gravar(rosto, descriptorV2)
    } catch (erro) {
      falhas.push({ ...quemE(rosto), ok: false, motivo: (erro instanceof Error && erro.message) || 'falhou' })
    }
    // Counts failures too, so progress reaches the total even when some don't work out.
    processados++
    aoAndar?.(processados, fila.length, rosto)
    await esperar(pausaMs)
  }
  const gravados = processados - falhas.length
  // With seven in the queue, six processed and four failures, gravados is 2 and restantes 5.
  const contas = { processados, gravados, falhas, restantes: fila.length - gravados }
  return { ...contas, frase: fraseDoRecomputo(contas) }
}
