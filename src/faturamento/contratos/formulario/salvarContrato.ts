import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { criarComId } from '@/data/gravacao/itens'
import type { ItemDoLote } from '@/data/gravacao/lote'
import { EdicaoRecusada } from '@/data/gravacao/mudancasDaEdicao'
import { novoDocumento } from '@/data/leituras/referencias'
import type { Contrato } from '../../tipos'
import { abrirContrato, camposDoContrato } from './formularioDoContrato'

const semOsNulos = (campos: object) =>
  Object.fromEntries(Object.entries(campos).map(([campo, valor]) => [campo, valor ?? undefined]))

/** Quem só vê algumas empresas não vê todos os números: o que estiver reservado é pulado. `junto` entra com ele, ou nada entra. */
export async function criarContrato(
  campos: object,
  listados: readonly Pick<Contrato, 'numero'>[],
  { id = novoDocumento('contratos').id, junto = [] }: { id?: string; junto?: readonly ItemDoLote[] } = {},
): Promise<string> {
  const usados = new Set(listados.map(({ numero }) => numero))
  for (let n = listados.length + 1; ; n++) {
    const numero = `CT-${String(n).padStart(4, '0')}`
    if (usados.has(numero)) continue
    try {
      await criarComId('contratos', id, { ...semOsNulos(campos), numero }, undefined, junto)
      return id
    } catch (erro) {
      if (!ehChaveDuplicada(erro)) throw erro
    }
  }
}

const comoSeAbre = (contrato: Contrato) => semOsNulos(camposDoContrato(abrirContrato(contrato), contrato, '', ''))

type Campos = { clienteId?: string; [campo: string]: unknown }

/** `aberto` é o contrato como o formulário o recebeu: um reajuste ou um aditivo gravado enquanto isso não é desfeito. */
export function atualizarContrato(aberto: Contrato, campos: Campos, junto: readonly ItemDoLote[] = []): Promise<void> {
  function ler(guardado: Contrato) {
    // O e-mail que se escreveu para um cliente receberia as faturas de outro.
    if (![aberto.clienteId, campos.clienteId].includes(guardado.clienteId)) throw new EdicaoRecusada('clienteId')
    return comoSeAbre(guardado)
  }
  return gravarEdicao('contratos', aberto.id, comoSeAbre(aberto), semOsNulos(campos), { ler, junto })
}
