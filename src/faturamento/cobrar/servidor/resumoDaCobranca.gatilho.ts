import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import type { Fatura } from '../../tipos'
import { resumoDaCobranca } from '../agrupada/situacaoDaCobranca'
import type { CobrancaAgrupada } from '../agrupada/tipos'
import { lerFaturasDaCobranca } from './cobrancaNaMesa'

export default gatilho<Fatura>({
  colecao: 'faturas',
  quando: ({ antes }) => !!antes?.agrupamento?.id,
  executar: ({ ambiente, antes }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const caminho = `${raiz}/cobrancas_agrupadas/${antes!.agrupamento!.id}`
      const cobranca = await t.ler<CobrancaAgrupada>(caminho)
      if (cobranca?.status !== 'ativa') return
      t.atualizar(caminho, {
        resumo: resumoDaCobranca(cobranca, await lerFaturasDaCobranca(t, raiz, cobranca), hoje()),
      })
    }),
})
