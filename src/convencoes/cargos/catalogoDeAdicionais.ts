/*
 * Finds the allowance usually tied to a job by comparing normalised names with a small fixed
 * catalogue.
 */
import { chaveDoCargo } from '@/cadastro/cargos/funcaoDoCargo'

interface AdicionalDoCatalogo {
  cargos: readonly string[]
  adicional: string
}

/** O que a lei costuma dar a cada função. É só um lembrete: quem decide o adicional de alguém é a ficha. */
const CATALOGO_DE_ADICIONAIS: readonly AdicionalDoCatalogo[] = [
  {
    cargos: ['vigilante', 'segurança pessoal', 'escolta armada'],
    adicional: 'Periculosidade de 30% (CLT art. 193, II)',
  },
  { cargos: ['bombeiro civil', 'bombeira civil'], adicional: 'Periculosidade de 30% (Lei 11.901/2009, art. 6º, III)' },
  { cargos: ['motoboy', 'motociclista'], adicional: 'Periculosidade de 30% (CLT art. 193, §4º)' },
  { cargos: ['coletor de lixo', 'coletora de lixo'], adicional: 'Insalubridade de 40% (NR-15, anexo 14)' },
]

/**
 * Flattened to one entry per name, longest first, so that in a partial match the more specific
 * name wins.
 */
const PELO_NOME_MAIS_LONGO = CATALOGO_DE_ADICIONAIS.flatMap(entrada =>
  entrada.cargos.map(nome => ({ nome: chaveDoCargo(nome), entrada })),
).sort((a, b) => b.nome.length - a.nome.length)

export function adicionaisDoCargo(cargo: unknown): AdicionalDoCatalogo | null {
  const procurado = chaveDoCargo(cargo)
  // An empty key must stop here, since every string contains the empty one and the first entry
  // would match.
  if (!procurado) return null
  // An exact name beats any partial one. Containment counts both ways, so a shortened job name can
  // match too.
  const achado =
    PELO_NOME_MAIS_LONGO.find(({ nome }) => nome === procurado) ??
    PELO_NOME_MAIS_LONGO.find(({ nome }) => nome.includes(procurado) || procurado.includes(nome))
  return achado?.entrada ?? null
}
