/*
 * Reads four collections of the stockroom and hands them out as one object. Each collection is
 * memoized into its own slice (items, balances, places, sizes), so a new reading of one leaves the
 * other slices as they were. The final memo joins the slices with the reading state and gives a
 * new object when one of them changes.
 */
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { locaisDoAlmoxarifado } from '../saldos/locais'
import { saldoDoItem } from '../saldos/saldo'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado, SaldoDoAlmoxarifado, TamanhosDaPessoa } from '../tiposDoMaterial'

export interface CadastroDoAlmox {
  itens: readonly ItemDoAlmoxarifado[]
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  /** O central e os cadastrados em uso. */
  locais: readonly LocalDoAlmoxarifado[]
  /**
   * As they come from almox_locais, with no selection made here.
   */
  locaisCadastrados: readonly LocalDoAlmoxarifado[]
  /** Pelo id do item. */
  saldos: ReadonlyMap<string, SaldoDoAlmoxarifado>
  /** Pelo id do colaborador. */
  tamanhosPorPessoa: ReadonlyMap<string, TamanhosDaPessoa>
  /** Em centavos. */
  valorDoEstoque: number
  carregando: boolean
  /** A frase a mostrar no lugar do almoxarifado. */
  erro: string | null
}

/** Só do que há na prateleira e tem custo conhecido. */
const valorDosSaldos = (saldos: readonly SaldoDoAlmoxarifado[]): number =>
  saldos.reduce((total, saldo) => {
    const quantos = saldoDoItem(saldo).saldo
    const custo = saldo.custoMedioCentavos
    // Number.isInteger turns down null and undefined, which is what allows the custo! after it. A
    // negative balance adds nothing instead of lowering the total. Rounding is done per balance,
    // before the sum: 2.5 units at 333 centavos give 832.5, which enters as 833.
    return Number.isInteger(custo) && quantos > 0 ? total + Math.round(quantos * custo!) : total
  }, 0)

export function useCadastroDoAlmox(): CadastroDoAlmox {
  const itens = useCollection('almox_itens')
  const saldos = useCollection('almox_saldos')
  const locais = useCollection('almox_locais')
  const { data: tamanhos } = useCollection('almox_pessoas')

  const doCadastro = useMemo(() => ({ itens: itens.data, itensPorId: mapaPorId(itens.data) }), [itens.data])
  const dosSaldos = useMemo(
    () => ({ saldos: mapaPorId(saldos.data), valorDoEstoque: valorDosSaldos(saldos.data) }),
    [saldos.data],
  )
  const dosLocais = useMemo(
    () => ({ locais: locaisDoAlmoxarifado(locais.data), locaisCadastrados: locais.data }),
    [locais.data],
  )
  const tamanhosPorPessoa = useMemo(() => mapaPorId(tamanhos), [tamanhos])
  // Loading waits for items and balances alone, while the error also counts the places. The sizes
  // enter neither, so tamanhosPorPessoa can still be empty when carregando is already false.
  const { carregando } = estadoDasLeituras(itens, saldos)
  const { erro } = estadoDasLeituras(itens, saldos, locais)
  return useMemo(
    () => ({ ...doCadastro, ...dosSaldos, ...dosLocais, tamanhosPorPessoa, carregando, erro }),
    [doCadastro, dosSaldos, dosLocais, tamanhosPorPessoa, carregando, erro],
  )
}
