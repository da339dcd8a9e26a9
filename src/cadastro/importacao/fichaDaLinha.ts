import type { Funcionario } from '../tipos'
import { type CampoDaPlanilha, numerosDoCpf, valorDaCelula } from './camposDaPlanilha'
import { fichaParaManter } from './faxinaCadastro'
import type { ColunaDaPlanilha } from './lerPlanilha'

export type LinhaLida = Partial<Record<Exclude<CampoDaPlanilha, 'salario'>, string>> & { salario?: number }

/** Só o que a linha diz: uma célula vazia, ou que não se entende, não apaga nada. */
export function lerLinha(colunas: readonly ColunaDaPlanilha[], celulas: readonly string[]): LinhaLida {
  const lidas = colunas.flatMap(({ campo, indice }) => {
    const valor = campo === 'ignorar' ? '' : valorDaCelula(campo, celulas[indice] ?? '')
    return valor ? [[campo, valor]] : []
  })
  return Object.fromEntries(lidas) as LinhaLida
}

export function fichasPorCpf(fichas: readonly Funcionario[]): Map<string, Funcionario> {
  const porCpf = new Map<string, Funcionario>()
  for (const ficha of fichas) {
    const cpf = numerosDoCpf(ficha.cpf)
    const outra = porCpf.get(cpf)
    if (cpf) porCpf.set(cpf, outra ? fichaParaManter([outra, ficha]) : ficha)
  }
  return porCpf
}

/**
 * O que muda numa ficha que existe: o que a linha diz e, do que só se põe em quem é novo, o que falta nela. Importar de
 * novo para acertar telefones não traz de volta quem saiu nem troca o salário combinado pelo do cargo.
 */
export function mudancasDaFicha(
  ficha: Funcionario,
  daLinha: Partial<Funcionario>,
  deQuemENovo: Partial<Funcionario>,
): Partial<Funcionario> {
  const guardada = new Map<string, unknown>(Object.entries(ficha))
  const igual = (campo: string, valor: unknown) =>
    // A ficha foi achada pelo CPF: só se corrige o que tinha perdido os zeros da frente.
    campo === 'cpf' ? String(ficha.cpf).replace(/\D/g, '') === numerosDoCpf(valor) : guardada.get(campo) === valor
  const faltam = Object.entries(deQuemENovo).filter(([campo]) => !guardada.get(campo))
  const mudam = Object.entries(daLinha).filter(([campo, valor]) => !igual(campo, valor))
  const ditos = new Set(Object.keys(daLinha))
  return Object.fromEntries([...faltam.filter(([campo]) => !ditos.has(campo)), ...mudam])
}
