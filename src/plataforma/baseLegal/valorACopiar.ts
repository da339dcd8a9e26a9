import { linhaVigente } from '@/contador/valores/agente'
import { type BaseParaCalculo, type DimensoesDaLinha, type LinhaDeCalculo, linhaConfirmada } from '@/data/base/linhas'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'

/** De quando vale a linha cujo começo ninguém conferiu. */
const comInicio = (linha: LinhaDeCalculo): LinhaDeCalculo => ({
  ...linha,
  vigencia: { ...linha.vigencia, inicio: linha.vigencia.inicio ?? linha.vigencia.vale_sem_confirmacao_desde },
})

/** A linha em vigor no dia ou, depois de a última acabar, ela mesma. */
function valorDoDia(linhas: readonly LinhaDeCalculo[], dimensoes: DimensoesDaLinha, dia: Dia): LinhaDeCalculo | null {
  const semFim = linhas.map(linha => ({ ...linha, vigencia: { ...linha.vigencia, fim: null } }))
  const ultima = linhaVigente(semFim, dimensoes, dia)
  return linhaVigente(linhas, dimensoes, dia) ?? linhas.find(({ linhaId }) => linhaId === ultima?.linhaId) ?? null
}

/**
 * De onde se parte para o valor novo: o que vale no dia em que ele começa. Em janeiro a tabela do INSS do ano ainda não
 * saiu, e é a de dezembro; se já se publicou a de janeiro, quem lhe corrige um número não traz os outros do ano velho.
 */
export function valorACopiar(
  { linhas }: Pick<BaseParaCalculo, 'linhas'>,
  chave: string,
  dimensoes: DimensoesDaLinha,
  inicio: string,
  hoje: Dia,
): LinhaDeCalculo | null {
  const daChave = linhas.filter(linha => linha.chave === chave && linhaConfirmada(linha)).map(comInicio)
  return (ehDiaIso(inicio) && valorDoDia(daChave, dimensoes, inicio)) || valorDoDia(daChave, dimensoes, hoje)
}

/** A linha que deixa de valer por inteiro: a que já começava no mesmo dia. */
export const linhaSubstituida = (atual: LinhaDeCalculo | null, inicio: string): string | null =>
  atual?.vigencia.inicio === inicio ? atual.linhaId : null
