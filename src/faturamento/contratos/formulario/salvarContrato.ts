import { apagarCampo } from '@nuvem/cliente/banco'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Contrato } from '../../tipos'

const semOsNulos = (campos: object, noLugar?: unknown) =>
  Object.fromEntries(Object.entries(campos).map(([campo, valor]) => [campo, valor ?? noLugar]))

/** Quem só vê algumas empresas não vê todos os números: o que estiver reservado é pulado. */
export async function criarContrato(campos: object, listados: readonly Pick<Contrato, 'numero'>[]): Promise<string> {
  const usados = new Set(listados.map(({ numero }) => numero))
  for (let n = listados.length + 1; ; n++) {
    const numero = `CT-${String(n).padStart(4, '0')}`
    if (usados.has(numero)) continue
    try {
      return await addItem('contratos', { ...semOsNulos(campos), numero })
    } catch (erro) {
      if (!ehChaveDuplicada(erro)) throw erro
    }
  }
}

export const atualizarContrato = (id: string, campos: object): Promise<void> =>
  updateItem('contratos', id, semOsNulos(campos, apagarCampo()))
