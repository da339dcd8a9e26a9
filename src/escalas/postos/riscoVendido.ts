import type { Funcionario } from '@/cadastro/tipos'
import { funcaoNormalizada, linhaCobreFuncao } from '../jornada/funcaoDoPosto'
import type { LinhaPrevista } from '../tipos'

type Adicionais = Pick<Funcionario, 'insalubridadePct' | 'adicionalPericulosidade'>

const ADICIONAIS = [
  {
    vendido: ({ periculosidade }: LinhaPrevista) => periculosidade && 'periculosidade',
    recebe: (quem: Adicionais) => quem.adicionalPericulosidade === true,
  },
  {
    vendido: ({ insalubridadePct }: LinhaPrevista) => insalubridadePct && `insalubridade de ${insalubridadePct}%`,
    recebe: (quem: Adicionais) => Number(quem.insalubridadePct) > 0,
  },
]

export const vendidaComRisco = (linha: LinhaPrevista): boolean => ADICIONAIS.some(({ vendido }) => vendido(linha))

export const linhasDoCargo = (previstos: readonly LinhaPrevista[], cargo: string | undefined): LinhaPrevista[] =>
  previstos.filter(linha => linhaCobreFuncao(linha, funcaoNormalizada(cargo)))

export interface RiscoPorMarcar {
  adicional: string
  frase: string
}

/** O adicional que o cliente paga e ninguém recebe ainda. Sem gente na função também se diz: é ao lotá-la que se esquece. */
export function riscosPorMarcar(
  previstos: readonly LinhaPrevista[],
  doPosto: Adicionais,
  equipe: readonly (Adicionais & Pick<Funcionario, 'cargo'>)[],
): RiscoPorMarcar[] {
  const riscos = previstos.flatMap(linha => {
    const daFuncao = equipe.filter(({ cargo }) => linhasDoCargo([linha], cargo).length)
    return ADICIONAIS.flatMap(({ vendido, recebe }) => {
      const adicional = vendido(linha)
      if (!adicional || recebe(doPosto) || (daFuncao.length && daFuncao.every(recebe))) return []
      const frase = `${linha.funcao} foi vendido com ${adicional}: marque o adicional na ficha de cada um, ou no posto se valer para todos.`
      return { adicional, frase }
    })
  })
  return [...new Map(riscos.map(risco => [risco.frase, risco])).values()]
}

/** Os dois não se somam: quem já tem um deles, na ficha ou pelo posto, recebe o seu. */
export const recebeRisco = (...lugares: readonly Adicionais[]): boolean =>
  ADICIONAIS.some(({ recebe }) => lugares.some(recebe))
