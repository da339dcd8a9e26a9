import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { type SugestaoDeCompra, sugestaoDeCompra } from '../saldos/consumo'
import { saldoDoItem } from '../saldos/saldo'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'

type Saldos = ReadonlyMap<string, SaldoDoAlmoxarifado>

export interface ItemDaListaDeCompra {
  item: ItemDoAlmoxarifado
  saldo: number
  disponivel: number
  sugestao: SugestaoDeCompra
  custoMedioCentavos: number | null
  /** Quanto custa o que falta comprar; nulo sem custo ou sem falta. */
  estimativaCentavos: number | null
  urgente: boolean
}

const emUso = ({ ativo }: ItemDoAlmoxarifado): boolean => ativo !== false
const custoDe = (saldo: SaldoDoAlmoxarifado | undefined): number | null =>
  Number.isInteger(saldo?.custoMedioCentavos) ? saldo!.custoMedioCentavos! : null

/** Cada item em uso e o que comprar dele; sem o local, pelo que há em todos. */
export const listaDeCompra = (
  itens: readonly ItemDoAlmoxarifado[],
  saldos: Saldos,
  consumo: ReadonlyMap<string, number>,
  localId?: string,
): ItemDaListaDeCompra[] =>
  itens.filter(emUso).map(item => {
    const { saldo, disponivel } = saldoDoItem(saldos.get(item.id), localId)
    const sugestao = sugestaoDeCompra(item, disponivel, consumo.get(item.id))
    const custoMedioCentavos = custoDe(saldos.get(item.id))
    const urgente = sugestao.comprar > 0
    return {
      item,
      saldo,
      disponivel,
      sugestao,
      custoMedioCentavos,
      estimativaCentavos:
        urgente && custoMedioCentavos !== null ? Math.round(sugestao.comprar * custoMedioCentavos) : null,
      urgente,
    }
  })

const duracao = ({ sugestao }: ItemDaListaDeCompra): number => sugestao.duraDias ?? Number.MAX_SAFE_INTEGER

/** O que acabou vem primeiro; depois, o que acaba antes. */
export const ordemDaListaDeCompra = (a: ItemDaListaDeCompra, b: ItemDaListaDeCompra): number =>
  Number(b.disponivel <= 0) - Number(a.disponivel <= 0) ||
  duracao(a) - duracao(b) ||
  compararTexto(a.item.nome, b.item.nome)

export interface ItemParado {
  item: ItemDoAlmoxarifado
  saldo: number
  valorCentavos: number | null
  ultimaSaida: Dia | null
  ultimaEntrada: Dia | null
  /** A última saída ou, sem nenhuma, a última entrada. */
  desde: Dia | null
  dias: number | null
}

const diaOuNulo = (dia: unknown): Dia | null => (ehDiaIso(dia) ? dia : null)

/** O que está na prateleira e não sai há `diasMinimos`; o que não se sabe desde quando vem primeiro. */
export const estoqueParado = (
  itens: readonly ItemDoAlmoxarifado[],
  saldos: Saldos,
  hoje: Dia,
  diasMinimos: number,
  localId?: string,
): ItemParado[] =>
  itens
    .filter(emUso)
    .flatMap((item): ItemParado | [] => {
      const guardado = saldos.get(item.id)
      const { saldo } = saldoDoItem(guardado, localId)
      const ultimaSaida = diaOuNulo(guardado?.ultimaSaida)
      const ultimaEntrada = diaOuNulo(guardado?.ultimaEntrada)
      const desde = ultimaSaida ?? ultimaEntrada
      const dias = diasEntre(desde, hoje)
      if (saldo <= 0 || (dias !== null && dias < diasMinimos)) return []
      const custo = custoDe(guardado)
      const valorCentavos = custo === null ? null : Math.round(saldo * custo)
      return { item, saldo, valorCentavos, ultimaSaida, ultimaEntrada, desde, dias }
    })
    .sort(
      (a, b) =>
        (b.dias ?? Number.MAX_SAFE_INTEGER) - (a.dias ?? Number.MAX_SAFE_INTEGER) ||
        compararTexto(a.item.nome, b.item.nome),
    )
