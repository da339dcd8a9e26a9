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

/** O adicional que o cliente paga e ninguém recebe ainda. Sem gente na função também se diz: é ao lotá-la que se esquece. */
export function riscosPorMarcar(
  previstos: readonly LinhaPrevista[],
  doPosto: Adicionais,
  equipe: readonly (Adicionais & Pick<Funcionario, 'cargo'>)[],
): string[] {
  const frases = previstos.flatMap(linha => {
    const daFuncao = equipe.filter(({ cargo }) => linhasDoCargo([linha], cargo).length)
    return ADICIONAIS.flatMap(({ vendido, recebe }) => {
      const adicional = vendido(linha)
      if (!adicional || recebe(doPosto) || (daFuncao.length && daFuncao.every(recebe))) return []
      return `${linha.funcao} foi vendido com ${adicional}: marque o adicional na ficha de cada um, ou no posto se valer para todos.`
    })
  })
  return [...new Set(frases)]
}
