/*
 * When an item's nature or category changes, finds through its movements everyone it was ever sent
 * to or returned from, and rebuilds their holdings one after another.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { quemTem } from '../saldos/posse'
import { idDaPosse } from '../saldos/posseGuardada'
import type { ItemDoAlmoxarifado, MovimentoDoAlmoxarifado } from '../tiposDoMaterial'

/**
 * Missing fields count as their defaults, so writing 'consumo' where nothing was set triggers no
 * rebuild.
 */
const comoSeCobra = ({ natureza = 'consumo', categoria = 'outros' }: ItemDoAlmoxarifado): string =>
  `${natureza}|${categoria}`

/** Dito que o item é uniforme, EPI ou emprestado, quem já o tinha passa a ter de o devolver. */
export default gatilho<ItemDoAlmoxarifado>({
  colecao: 'almox_itens',
  quando: ({ antes, depois }) => !!antes && !!depois && comoSeCobra(antes) !== comoSeCobra(depois),
  async executar({ ambiente, id }, { banco }) {
    const { refazerPosse } = await import('./refazerPosse')
    const movimentos = await banco.buscar<MovimentoDoAlmoxarifado>(`orgs/${ambiente}/almox_movimentos`, {
      filtros: [['itemId', '==', id]],
    })
    const donos = movimentos.flatMap(({ destino }) => quemTem(destino) ?? [])
    // Keyed by holding id, a person with ten movements of the item is rebuilt once.
    for (const dono of new Map(donos.map(um => [idDaPosse(um), um])).values()) await refazerPosse(banco, ambiente, dono)
  },
})
