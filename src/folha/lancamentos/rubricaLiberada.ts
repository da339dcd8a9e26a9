import { mesmaRubrica, type OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import type { RubricaDoLancamento } from './tipos'

export const recusaDaRubrica = (
  natureza: string,
  rubrica: RubricaDoLancamento,
  opcoes: readonly OpcaoDeLancamento[],
): string | null =>
  opcoes.some(opcao => opcao.natureza === natureza && mesmaRubrica(opcao.rubrica, rubrica))
    ? null
    : `A rubrica ${rubrica.codRubr} — ${rubrica.nome} não está mais liberada (ou mudou de incidência): confira em Rubricas da empresa.`
