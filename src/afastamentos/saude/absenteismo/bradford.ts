/*
 * Computes the Bradford factor of each person over a window of 365 days that ends today. Absences
 * are reduced to one type per day, the health and falta days in the window are kept, and runs of
 * consecutive days become episodes. People without such days get no row, and the highest factors
 * come first.
 */
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { type RegistrosDosDias, registrosPorPessoa, tiposPorDia } from './tipoDaAusencia'

export const TITULO_DO_BRADFORD = 'Fator de Bradford (12 meses — informa, não pune)'

/**
 * Ceilings are inclusive and must stay in ascending order, since the first match wins: 50 is
 * Baixo, 51 is Moderado. Infinity guarantees a match.
 */
const FAIXAS = [
  [50, 'Baixo'],
  [200, 'Moderado'],
  [500, 'Alto'],
  [Infinity, 'Muito alto'],
] as const

export interface LinhaDeBradford {
  funcionarioId: string
  nome: string
  episodios: number
  dias: number
  fator: number
  faixa: string
}

/**
 * Both ends count, so going back 364 days covers 365.
 */
export const inicioDoBradford = (hoje: Dia): Dia => somarDias(hoje, -364)

/** Episódios² × dias: muitas ausências curtas desarrumam a escala mais do que uma longa. */
export function fatorDeBradford(
  registros: RegistrosDosDias,
  pessoas: ReadonlyMap<string, { nome: string }>,
  hoje: Dia,
): LinhaDeBradford[] {
  if (!ehDiaIso(hoje)) return []
  const desde = inicioDoBradford(hoje)
  const registrosDe = registrosPorPessoa(registros)
  return [...pessoas]
    .flatMap(([funcionarioId, { nome }]) => {
      // A set of days, so records that overlap cannot count a day twice.
      const dias = new Set<Dia>()
      for (const [dia, tipo] of tiposPorDia(registrosDe(funcionarioId)))
        if (desde <= dia && dia <= hoje && (tipo === 'saude' || tipo === 'falta')) dias.add(dia)
      if (!dias.size) return []
      // A day opens an episode when the day before is not in the set. The schedule is not
      // consulted: Friday and Monday with nothing recorded between them are two episodes.
      const episodios = [...dias].filter(dia => !dias.has(somarDias(dia, -1))).length
      const fator = episodios ** 2 * dias.size
      const [, faixa] = FAIXAS.find(([teto]) => fator <= teto)!
      return { funcionarioId, nome, episodios, dias: dias.size, fator, faixa }
    })
    .sort((a, b) => b.fator - a.fator || compararTexto(a.nome, b.nome))
}
