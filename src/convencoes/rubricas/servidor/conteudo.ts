import { z } from 'zod'
import { diferencasDoConteudo } from '../importar/compararImportacao'
import type { DadosDaRubrica, RubricaDaEmpresa } from '../rubricaDaEmpresa'

export const texto = z.string().max(2_000)

export const camposDaRubrica = z
  .object({
    codRubr: texto,
    dscRubr: texto,
    natRubr: texto,
    tpRubr: texto,
    codIncCP: texto,
    codIncIRRF: texto,
    codIncFGTS: texto,
    observacao: texto.nullable(),
    verba: texto.nullable(),
  })
  .partial()

/** O conteúdo novo volta ao contador e, se o governo tinha aceitado o antigo, a ele também. A verba não muda por aqui. */
export function comOutroConteudo(linha: RubricaDaEmpresa, dados: DadosDaRubrica): RubricaDaEmpresa {
  const { conferidaEm: _, ...resto } = linha
  const alterada = linha.noGoverno === 'aceita' && diferencasDoConteudo(linha.dados, dados).length > 0
  return {
    ...resto,
    dados: { ...dados, verba: linha.dados.verba ?? null },
    ...(alterada && { noGoverno: 'alterada_depois' }),
  }
}
