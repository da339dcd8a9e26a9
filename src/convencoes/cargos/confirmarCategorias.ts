/*
 * Builds the question asked before a change of union category is stored: one line per changed
 * cargo, worded with the people active in it, then a note that both places are written. Nothing is
 * saved here; the caller gets the answer as a promise and must act on it.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { linhaDaMudancaDeCategoria, type MudancaDoCargo, pessoasAtivasNoCargo } from '../categoriasDosCargos'

export function confirmarMudancasDeCategoria(
  mudancas: readonly MudancaDoCargo[],
  pessoas: readonly Funcionario[],
  aMesma = 'A categoria sindical do cargo é a mesma de Sindicatos e Convenções → Funções e de Convenções do benefício',
): Promise<boolean> {
  // One change that moves today's vale is enough to switch the title and add the closing sentence
  // for the whole question.
  const mudaOVale = mudancas.some(({ mudaODinheiroDeHoje }) => mudaODinheiroDeHoje)
  const linhas = mudancas.map(mudanca =>
    linhaDaMudancaDeCategoria(mudanca.cargo, mudanca, pessoasAtivasNoCargo(pessoas, mudanca.cargo)),
  )
  return pedirConfirmacao({
    titulo: mudaOVale ? 'O vale de hoje muda' : 'A categoria da função muda',
    tom: 'atencao',
    mensagem: `${linhas.join('\n')}\n\n${aMesma}: grava nos dois lugares.${
      mudaOVale ? ' O vale muda a partir da próxima apuração; os meses já fechados não mudam.' : ''
    }`,
    confirmar: 'Gravar assim mesmo',
    cancelar: 'Não gravar',
  })
}
