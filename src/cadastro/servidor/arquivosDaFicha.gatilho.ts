import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { apagarPasta } from '@/data/servidor/apagarPasta'
import type { Funcionario } from '../tipos'
import { pastaDasFotos } from './fichas'

/**
 * O endereço de uma foto abre-se sem conta nenhuma enquanto ela existir. Um gatilho, porque se repete até dar certo: numa queda entre os
 * dois, ficaria a foto de quem já não tem ficha.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ depois }) => !depois,
  async executar({ ambiente, id, antes }, meios) {
    // Os da ficha que se juntou a outra são da que ficou.
    const [ficou] = await meios.banco.buscar(`orgs/${ambiente}/funcionarios`, {
      filtros: [['juntouFichas', 'array-contains', id]],
      limite: 1,
    })
    if (ficou) return
    for (const dela of [id, ...(antes?.juntouFichas ?? [])])
      for (const pasta of [pastaDasFotos(ambiente, dela), `orgs/${ambiente}/pessoal/declaracoes-pf/${dela}`])
        await apagarPasta(meios, pasta)
  },
})
