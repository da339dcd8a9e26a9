import { linhaVigente } from '@/contador/valores/agente'
import type { BaseParaCalculo, DimensoesDaLinha, LinhaDeCalculo } from '@/data/base/linhas'
import { linhaConfirmada } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'

/** De quando vale a linha cujo começo ninguém conferiu. */
const comInicio = (linha: LinhaDeCalculo): LinhaDeCalculo => ({
  ...linha,
  vigencia: { ...linha.vigencia, inicio: linha.vigencia.inicio ?? linha.vigencia.vale_sem_confirmacao_desde },
})

/**
 * A linha em vigor no dia ou, depois de a última acabar, ela mesma: em janeiro a tabela do INSS do ano ainda não saiu, e é
 * da de dezembro que se copia.
 */
export function valorDeHoje(
  { linhas }: Pick<BaseParaCalculo, 'linhas'>,
  chave: string,
  dimensoes: DimensoesDaLinha,
  dia: Dia,
): LinhaDeCalculo | null {
  const daChave = linhas.filter(linha => linha.chave === chave && linhaConfirmada(linha)).map(comInicio)
  const semFim = daChave.map(linha => ({ ...linha, vigencia: { ...linha.vigencia, fim: null } }))
  const ultima = linhaVigente(semFim, dimensoes, dia)
  return linhaVigente(daChave, dimensoes, dia) ?? daChave.find(({ linhaId }) => linhaId === ultima?.linhaId) ?? null
}
