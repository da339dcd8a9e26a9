import { mesBr } from '@/data/calendario/textos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { linhasDaPrevia } from '../previa/lista/linhasDaPrevia'
import type { Previa } from '../previa/tipos'
import { baixarCsv, csvDaFolha, nomeDoCsvDaFolha } from './exportacaoContador'

/** De um mês fechado sai o que foi pago; de qualquer outro, o arquivo diz que é uma prévia. */
function baixarCsvDaPrevia(previa: Previa): void {
  const { competencia, empresas, empresaId } = previa
  const { linhas } = linhasDaPrevia(previa)
  const situacao = linhas.every(({ congelada }) => congelada) ? 'fechada' : 'prévia, ainda pode mudar'
  const empresa = empresas.find(({ id }) => id === empresaId)
  baixarCsv(csvDaFolha(linhas, `${mesBr(competencia)} (${situacao})`), nomeDoCsvDaFolha(competencia, empresa?.nome))
}

/** Enquanto a conta se refaz, os números da tela ainda são os de antes: o arquivo espera pelos novos. */
export const useCsvDaPrevia = (previa: Previa) => useDepoisDeLer(previa, () => baixarCsvDaPrevia(previa))
