import { SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { pedirDesdeQuando } from '@/data/ui/janelas/pedirDesdeQuando'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import { procurarCargo } from '../cargos'
import type { Cargo, Funcionario } from '../tipos'
import {
  type AjustesDasCategorias,
  linhaDaMudancaDeCategoria,
  type MudancaDoCargo,
  pessoasAtivasNoCargo,
} from './categoriasDosCargos'
import { comOPassado, type MudancaNoCargo, mudancasNosCargos, oQueValiaNosCargos } from './passadoDosCargos'

const SO_OS_SALARIOS: PedidoDeConfirmacao = {
  titulo: 'Desde quando os cargos mudaram?',
  mensagem: 'Vale para quem entrar, e como piso a conferir. O salário de quem já trabalha não muda.',
  confirmar: 'Gravar',
}

function perguntaDasCategorias(
  mudancas: readonly MudancaDoCargo[],
  pessoas: readonly Funcionario[],
  aMesma: string,
): PedidoDeConfirmacao {
  const mudaOVale = mudancas.some(({ mudaODinheiroDeHoje }) => mudaODinheiroDeHoje)
  const linhas = mudancas.map(mudanca =>
    linhaDaMudancaDeCategoria(mudanca.cargo, mudanca, pessoasAtivasNoCargo(pessoas, mudanca.nomes)),
  )
  return {
    titulo: mudaOVale ? 'O vale de hoje muda' : 'A categoria da função muda',
    tom: 'atencao',
    mensagem: `${linhas.join('\n')}\n\n${aMesma}: grava nos dois lugares.${
      mudaOVale ? ' O vale muda a partir da próxima apuração; os meses já fechados não mudam.' : ''
    }`,
    confirmar: 'Gravar assim mesmo',
    cancelar: 'Não gravar',
  }
}

interface MudancaDosCargos {
  antes: AjustesDasCategorias
  depois: AjustesDasCategorias
  /** As mudanças de categoria a confirmar. */
  mudancas: readonly MudancaDoCargo[]
  pessoas: readonly Funcionario[]
  /** O nome com que cada linha estava guardada. */
  nomeAntes?: (lugar: number) => string | null | undefined
  /** A data que não é preciso perguntar. */
  jaDatada?: (mudanca: MudancaNoCargo) => ValeDesde | false | undefined
  aMesma?: string
}

/** A tabela a gravar, com o que cada cargo deixou de pagar ou de ser. Pergunta desde quando; nula se a pessoa desistiu. */
export async function confirmarCargos({
  antes,
  depois,
  mudancas,
  pessoas,
  nomeAntes,
  jaDatada,
  aMesma = 'A categoria sindical do cargo é a mesma de Sindicatos e Convenções → Funções e de Convenções do benefício',
}: MudancaDosCargos): Promise<Cargo[] | null> {
  const daTabela = procurarCargo(depois.cargos)
  // É na linha do cargo que fica a categoria que ele tinha: o que só as fichas dizem ganha a sua.
  const soNasFichas = mudancas.flatMap(({ cargo }): Cargo[] => (daTabela(cargo) ? [] : [{ nome: cargo }]))
  const tabela = [...depois.cargos, ...soNasFichas]
  const noTempo = mudancasNosCargos(antes, { ...depois, cargos: tabela }, nomeAntes)
  const valia = oQueValiaNosCargos(noTempo.filter(mudanca => !jaDatada?.(mudanca)))
  const pergunta = mudancas.length ? perguntaDasCategorias(mudancas, pessoas, aMesma) : SO_OS_SALARIOS
  const valeDesde = valia || mudancas.length ? await pedirDesdeQuando({ ...pergunta, valia, porMes: true }) : SEMPRE
  if (!valeDesde) return null
  return comOPassado(tabela, noTempo, mudanca => jaDatada?.(mudanca) || valeDesde).filter(
    (cargo, lugar) => lugar < depois.cargos.length || cargo.anteriores,
  )
}
