import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { quemTem } from '../saldos/posse'
import type { PosseGuardada } from '../saldos/posseGuardada'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

const comoSeCobra = ({ natureza = 'consumo', categoria = 'outros' }: ItemDoAlmoxarifado): string =>
  `${natureza}|${categoria}`

/** Dito que o item é uniforme, EPI ou emprestado, quem já o tinha passa a ter de o devolver. */
export default gatilho<ItemDoAlmoxarifado>({
  colecao: 'almox_itens',
  quando: ({ antes, depois }) => !!antes && !!depois && comoSeCobra(antes) !== comoSeCobra(depois),
  async executar({ ambiente, id }, { banco }) {
    const { refazerPosse } = await import('./refazerPosse')
    for await (const pagina of banco.paginas<PosseGuardada>(`orgs/${ambiente}/almox_posses`))
      for (const { destino, posses } of pagina)
        if (posses.some(({ itemId }) => itemId === id)) await refazerPosse(banco, ambiente, quemTem(destino)!)
  },
})
