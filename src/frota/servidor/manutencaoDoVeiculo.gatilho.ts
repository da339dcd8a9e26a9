import { isDeepStrictEqual } from 'node:util'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ManutencaoFrota } from '../tipos'
import { lerVeiculoGuardado } from './carroNaTransacao'

export default gatilho<ManutencaoFrota>({
  colecao: 'frota_manutencoes',
  // Somado de novo, e não mais um ou menos um: repetido, chega ao mesmo.
  async executar({ ambiente, antes, depois }, { banco }) {
    const raiz = `orgs/${ambiente}`
    for (const veiculoId of new Set([antes?.veiculoId, depois?.veiculoId]))
      await banco.transacao(async t => {
        const veiculo = veiculoId ? await lerVeiculoGuardado(t, ambiente, veiculoId) : null
        if (!veiculo) return
        const com = (status: ManutencaoFrota['status']) =>
          t.buscar<ManutencaoFrota>(`${raiz}/frota_manutencoes`, {
            filtros: [
              ['veiculoId', '==', veiculo.id],
              ['status', '==', status],
            ],
          })
        const [abertas, avisos] = await Promise.all([com('aberta'), com('aviso')])
        const desdeQuando = ({ enviadaEm, abertaEm }: ManutencaoFrota) => enviadaEm || abertaEm || ''
        const [primeira] = abertas.sort((a, b) => (desdeQuando(a) < desdeQuando(b) ? -1 : 1))
        const falada = primeira ?? avisos[0]
        const manutencao = {
          abertas: abertas.length,
          avisos: avisos.length,
          desde: primeira ? desdeQuando(primeira) : '',
          motivo: (falada?.descricao || falada?.categoriaNome || '').slice(0, 200),
        }
        if (!isDeepStrictEqual(manutencao, veiculo.manutencao))
          t.atualizar(`${raiz}/veiculos/${veiculo.id}`, { manutencao })
      })
  },
})
