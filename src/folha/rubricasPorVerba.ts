/*
 * Indexes a company's payroll codes for one month, by the payroll item they answer for and by
 * table plus code. Rows are first taken as they stood on the month's reference day, then filtered
 * by type and validity. Two different codes for the same item become a blocking issue, not an
 * exception.
 */
import type { PendenciaDoEvento } from '@/cadastro/esocial/pendencia'
import {
  type DadosDaRubrica,
  type RubricaDaEmpresa,
  rubricaValeNaCompetencia,
} from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { todosNaData } from '@/data/passado/passado'
import { ehVerbaDaFolha, VERBAS_DA_FOLHA } from './verbas'

export interface RubricasPorVerba {
  porVerba: Map<string, DadosDaRubrica>
  /** Pela tabela e o código: "ideTabRubr|codRubr". */
  porCodigo: Map<string, DadosDaRubrica>
  pendencias: PendenciaDoEvento[]
}

const verbaRepetida = (verba: string): PendenciaDoEvento => ({
  chave: `rubrica.verba_repetida.${verba}`,
  gravidade: 'impede',
  onde: { tela: 'esocial', campo: 'rubricas' },
  oQueFalta: `Duas rubricas da empresa respondem por "${ehVerbaDaFolha(verba) ? VERBAS_DA_FOLHA[verba].rotulo : verba}" na mesma competência — deixe uma só.`,
})

/** A rubrica de uma empresa que responde por cada verba no mês, como era nele; de duas, fica a primeira. */
export function rubricasPorVerba(linhas: readonly RubricaDaEmpresa[], competencia: Mes): RubricasPorVerba {
  const rubricas: RubricasPorVerba = { porVerba: new Map(), porCodigo: new Map(), pendencias: [] }
  for (const linha of todosNaData(linhas, diaDeReferencia(competencia))) {
    const { dados } = linha
    if (linha.tipo !== 'rubrica' || !rubricaValeNaCompetencia(linha, competencia)) continue
    // Without both halves of the key the row could not be found by code, so it enters neither map.
    if (!dados?.codRubr || !dados.ideTabRubr) continue
    // Comes before the item check, so a code tied to no item can still be looked up.
    rubricas.porCodigo.set(`${dados.ideTabRubr}|${dados.codRubr}`, dados)
    if (!dados.verba) continue
    const outra = rubricas.porVerba.get(dados.verba)
    // The first code keeps the item. A row with the same code is no conflict: it replaces the
    // earlier data.
    if (outra && outra.codRubr !== dados.codRubr) rubricas.pendencias.push(verbaRepetida(dados.verba))
    else rubricas.porVerba.set(dados.verba, dados)
  }
  return rubricas
}
