import { normalizarNomeDeCargo } from '@/convencoes/nomeDeCargo'
import type { Cargo } from './tipos'

/** O cargo da tabela com esse nome, escrito como for. Para muitas fichas, monte a procura uma vez só. */
export function procurarCargo(cargos: readonly Cargo[]): (nome: unknown) => Cargo | undefined {
  const porNome = new Map<string, Cargo>()
  for (const cargo of cargos) {
    const chave = normalizarNomeDeCargo(cargo.nome)
    if (!porNome.has(chave)) porNome.set(chave, cargo)
  }
  return nome => porNome.get(normalizarNomeDeCargo(nome))
}

export const acharCargo = (cargos: readonly Cargo[], nome: unknown): Cargo | undefined => procurarCargo(cargos)(nome)
