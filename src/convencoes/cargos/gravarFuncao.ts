/*
 * Saves an edited function: its category, its diferenciada mark and its lines per company. The
 * changes pile up in one patch, each step starting from the result of the one before, and are
 * confirmed together. There is a single write, after the confirmation, so an error or a refusal
 * leaves the stored config as it was.
 */
import { acharCargo } from '@/cadastro/cargos'
import { type AjustesDasCategorias, definirCategoriaDaFuncao } from '@/cadastro/cargos/categoriasDosCargos'
import { confirmarCargos } from '@/cadastro/cargos/confirmarCategorias'
import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import type { ParametrosDaTela, QuemRespondeu } from '@/cadastro/parametros'
import type { Cargo, Funcionario } from '@/cadastro/tipos'
import { definirCategoriaPorEmpresa, type LinhaPorEmpresa } from './categoriaPorEmpresa'

export interface FuncaoEditada {
  /** Ausente, fica a que está. */
  categoria?: string
  diferenciada: boolean
  porEmpresa: LinhaPorEmpresa[]
}

/**
 * The mark is taken out first and put back only when true, so an unmarked cargo has no such field
 * instead of a false one.
 */
const comDiferenciada = ({ categoriaDiferenciada: _, ...cargo }: Cargo, diferenciada: boolean): Cargo =>
  diferenciada ? { ...cargo, categoriaDiferenciada: true } : cargo

/** Nulo quando a pessoa desiste na pergunta. */
export async function gravarFuncao(
  { config, salvar }: Pick<ParametrosDaTela, 'config' | 'salvar'>,
  cargo: string,
  { categoria, diferenciada, porEmpresa }: FuncaoEditada,
  pessoas: readonly Funcionario[],
  quem: QuemRespondeu,
): Promise<string | null> {
  // Undefined leaves the category alone; an empty text is still passed on as a change.
  const definida = categoria === undefined ? null : definirCategoriaDaFuncao(config, cargo, categoria, quem)
  if (definida && 'erro' in definida) throw new Error(definida.erro)
  const patch: Partial<AjustesDasCategorias> = { ...definida?.patch }
  let repetidas = 0
  const funcao = acharCargo(config.cargos, cargo)
  if (funcao) {
    // Starts from the patched cargos when there are any; starting from config would lose the
    // category just set.
    const cargos = (patch.cargos ?? config.cargos).map(um =>
      chaveDoNome(um.nome) === chaveDoNome(funcao.nome) ? comDiferenciada(um, diferenciada) : um,
    )
    const linhas = definirCategoriaPorEmpresa({ cargos }, cargo, porEmpresa)
    if ('erro' in linhas) throw new Error(linhas.erro)
    patch.cargos = linhas.patch.cargos ?? cargos
    repetidas = linhas.iguaisAFuncao.length
  }
  const mudaACategoria = definida?.mudaODinheiroDeHoje || definida?.mudaACategoriaDaFuncao
  // The list that comes back from the confirmation, not the one in the patch, is what gets saved.
  const cargos = await confirmarCargos({
    antes: config,
    depois: { ...config, ...patch },
    mudancas: mudaACategoria ? [{ cargo, ...definida }] : [],
    pessoas,
  })
  if (!cargos) return null
  await salvar({ ...patch, cargos })
  return `Função gravada.${repetidas ? ` ${repetidas} linha(s) por empresa só repetiam a categoria da função e ficaram de fora.` : ''}`
}
