import { passouAOutro, SEMPRE } from '@nuvem/comum/anteriores'
import { iguais } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { type FormularioDoPosto, postoParaGravar } from './formularioDoPosto'
import { LEMBRADOS_DO_POSTO } from './lembrados'

export type CampoComData = keyof typeof LEMBRADOS_DO_POSTO.porDia

const outraEscolha = (era: FormularioDoPosto, agora: FormularioDoPosto): boolean =>
  Object.entries(era.convencoes).some(([categoria, id]) => id && agora.convencoes[categoria] !== id)

/** Escolher a convenção de uma categoria que não tinha nenhuma diz como sempre foi: não é mudar. */
export const soGanhaConvencao = (era: FormularioDoPosto, agora: FormularioDoPosto): boolean =>
  !iguais(era.convencoes, agora.convencoes) && !outraEscolha(era, agora)

/** O que passa de um valor a outro, e de que a folha, o ponto ou a medição leem o passado. */
export function camposComData(era: FormularioDoPosto, agora: FormularioDoPosto): CampoComData[] {
  const [antes, depois] = [era, agora].map(form => postoParaGravar(form, true)) as [
    ReturnType<typeof postoParaGravar>,
    ReturnType<typeof postoParaGravar>,
  ]
  return Object.entries(LEMBRADOS_DO_POSTO.porDia).flatMap(([nome, emBranco]) => {
    const campo = nome as CampoComData
    const mudou =
      campo === 'convencoes' ? outraEscolha(era, agora) : passouAOutro(antes[campo], depois[campo], emBranco)
    return mudou ? campo : []
  })
}

/** O posto que se mostra e em que se escala é o de agora: o que muda nele não espera por um dia. */
export const erroDaMudanca = (desdeQuando: RespostaDesdeQuando, hoje: Dia): string | false =>
  erroDoDesdeQuando(desdeQuando) ||
  (desdeQuando !== SEMPRE &&
    !!desdeQuando &&
    desdeQuando > hoje &&
    'A mudança vale assim que for salva: escolha hoje ou um dia que já passou.')
