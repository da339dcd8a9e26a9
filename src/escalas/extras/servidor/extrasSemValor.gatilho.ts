/*
 * When a table row is saved and not switched off, looks for the extras in 'sem_valor' with the
 * same normalised function and values each in a transaction of its own.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Extra, ValorDoExtraNaTabela } from '../../tipos'
import { valorDeAgora } from '../extraDoTurno'
import { normalizarFuncaoDoExtra } from '../valorDoExtra'

/** Só os que esperavam um valor: o de quem já tem está congelado. */
export default gatilho<ValorDoExtraNaTabela>({
  colecao: 'extras_tabela',
  quando: ({ depois }) => !!depois && depois.ativo !== false,
  async executar({ ambiente, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const semValor = await banco.buscar<Extra>(`${raiz}/extras`, { filtros: [['status', '==', 'sem_valor']] })
    const funcao = normalizarFuncaoDoExtra(depois!.funcao)
    for (const { id } of semValor.filter(extra => normalizarFuncaoDoExtra(extra.funcao) === funcao))
      await banco.transacao(async t => {
        // The list was read outside the transaction; by now the extra may have left 'sem_valor',
        // and its value must not be overwritten.
        const extra = await t.ler<Extra>(`${raiz}/extras/${id}`)
        if (extra?.status !== 'sem_valor') return
        const tabela = await t.buscar<ValorDoExtraNaTabela>(`${raiz}/extras_tabela`)
        const valor = valorDeAgora(tabela, extra, extra, 'A função ganhou valor na tabela')
        // The whole table decides, not just the saved row: if it yields no value, nothing is
        // written and the extra goes on waiting.
        if (valor.valorCentavos) t.atualizar(`${raiz}/extras/${id}`, { ...valor, atualizadoEm: em })
      })
  },
})
