import type { Cargo } from '../tipos'

export interface LinhaDeCargo {
  id: string
  cargo: Cargo
  /** Como está guardado; nulo no cargo que só existe nesta tela. */
  guardado: Cargo | null
}

/** A tabela aberta para mudar, e a guardada de onde ela partiu. */
export interface EdicaoDosCargos {
  base: readonly Cargo[]
  linhas: readonly LinhaDeCargo[]
}

export const idDoCargo = (nome: string): string => nome.trim().toLowerCase()

const linhaGuardada = (cargo: Cargo): LinhaDeCargo => ({ id: idDoCargo(cargo.nome), cargo, guardado: cargo })

export const abrirCargos = (cargos: readonly Cargo[]): EdicaoDosCargos => ({
  base: cargos,
  linhas: cargos.map(linhaGuardada),
})

function camposMudados(antes: Cargo, depois: Cargo): (keyof Cargo)[] {
  if (antes === depois) return []
  const campos = new Set([...Object.keys(antes), ...Object.keys(depois)] as (keyof Cargo)[])
  return [...campos].filter(campo => JSON.stringify(antes[campo] ?? '') !== JSON.stringify(depois[campo] ?? ''))
}

export const cargosMudaram = ({ base, linhas }: EdicaoDosCargos): boolean =>
  linhas.length !== base.length ||
  linhas.some(({ cargo, guardado }) => !guardado || camposMudados(guardado, cargo).length > 0)

/**
 * Quando outra pessoa grava a tabela no meio de uma edição, o que ela mudou entra aqui, e o que se mudou aqui fica: a
 * lista é gravada inteira, e sem isto um salário novo voltaria ao antigo.
 */
export function acompanharCargos(edicao: EdicaoDosCargos, guardados: readonly Cargo[]): EdicaoDosCargos {
  if (edicao.base === guardados) return edicao
  const agora = new Map(guardados.map(cargo => [idDoCargo(cargo.nome), cargo]))
  const linhas = edicao.linhas.flatMap((linha): LinhaDeCargo[] => {
    if (!linha.guardado) return [linha]
    const campos = camposMudados(linha.guardado, linha.cargo)
    const guardado = agora.get(idDoCargo(linha.guardado.nome))
    if (!guardado) return campos.length > 0 ? [{ ...linha, guardado: null }] : []
    const meus = Object.fromEntries(campos.map(campo => [campo, linha.cargo[campo]]))
    return [{ ...linha, guardado, cargo: campos.length > 0 ? { ...guardado, ...meus } : guardado }]
  })
  const conhecidos = new Set([...edicao.base, ...linhas.map(({ cargo }) => cargo)].map(({ nome }) => idDoCargo(nome)))
  const deFora = guardados.filter(({ nome }) => !conhecidos.has(idDoCargo(nome)))
  return { base: guardados, linhas: [...linhas, ...deFora.map(linhaGuardada)] }
}
