/*
 * Turns the margins by client and by posto, computed elsewhere, into a two-level tree for display.
 * Client branches keep the order in which they arrive, while the postos inside each are sorted by
 * name. No margin is calculated here, only revenue and direct cost are carried over.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { type MargemPorCliente, SEM_CLIENTE } from './margemClientes'
import type { MargemPorPosto } from './margemPostos'
import type { PostoDaMargem } from './movimentoDoPeriodo'

export interface RamoDaMargem {
  tipo: 'cliente' | 'posto'
  id: string
  nome: string
  receitaCentavos: number
  custoDiretoCentavos: number
  postos: RamoDaMargem[]
  inativo?: boolean
  /**
   * True when the posto has no revenue of its own but its client does, as with a client billed R$
   * 1.000,00 on an invoice that no posto received.
   */
  receitaNoCliente?: boolean
}

/**
 * The defaults turn a missing line into zeros, so a posto without movement still appears in the
 * tree.
 */
const valores = ({ receitaCentavos = 0, custoDiretoCentavos = 0 } = {}) => ({ receitaCentavos, custoDiretoCentavos })

/** Cada cliente com os postos dele e, por último, o que não é de cliente nenhum. */
export function arvoreDasMargens(
  clientes: MargemPorCliente,
  porPosto: MargemPorPosto,
  postos: readonly (PostoDaMargem & { status?: string })[],
  nomeDoCliente: (id: string) => string,
): RamoDaMargem[] {
  const postosDe = agruparPor(postos, ({ clienteId }) => clienteId ?? '')
  const doPosto = new Map(porPosto.linhas.map(linha => [linha.postoId, linha]))
  // The row without a client is held back here and added after the others, so it stays last
  // whatever its margin.
  const ramos = clientes.linhas
    .filter(({ clienteId }) => clienteId !== SEM_CLIENTE)
    .map(
      (linha): RamoDaMargem => ({
        tipo: 'cliente',
        id: linha.clienteId,
        nome: nomeDoCliente(linha.clienteId),
        ...valores(linha),
        postos: (postosDe.get(linha.clienteId) ?? [])
          .map(
            ({ id, nome = '', status }): RamoDaMargem => ({
              tipo: 'posto',
              id,
              nome,
              postos: [],
              ...valores(doPosto.get(id)),
              inativo: status !== 'Ativo',
              receitaNoCliente: !doPosto.get(id)?.receitaCentavos && linha.receitaCentavos > 0,
            }),
          )
          .sort((a, b) => compararTexto(a.nome, b.nome)),
      }),
    )
  // This branch takes its cost from estruturaCentavos, so only the revenue is read from the row.
  // It is left out when both are zero.
  const { receitaCentavos } = valores(clientes.linhas.find(({ clienteId }) => clienteId === SEM_CLIENTE))
  if (receitaCentavos || clientes.estruturaCentavos)
    ramos.push({
      tipo: 'cliente',
      id: SEM_CLIENTE,
      nome: 'Sem cliente (estrutura)',
      postos: [],
      receitaCentavos,
      custoDiretoCentavos: clientes.estruturaCentavos,
    })
  return ramos
}
