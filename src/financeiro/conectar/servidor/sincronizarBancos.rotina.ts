/*
 * Every day at 6:30, synchronises the bank connections of each environment that has an aggregator,
 * one after another. sincronizar has already noted a bank failure on the connection, and here the
 * error goes to the log and the loop moves on.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { ConexaoBancaria } from '../tipos'
import { agregadorDo } from './conexoes'
import { sincronizar } from './sincronizar'

export default rotinaPorAmbiente({
  quando: '30 6 * * *',
  async executar({ ambiente }, { banco, registro }) {
    const agregador = agregadorDo(ambiente)
    if (!agregador) return
    // Um banco fora do ar não tira a vez dos outros.
    for (const conexao of await banco.buscar<ConexaoBancaria>(`orgs/${ambiente}/bancos_conexoes`))
      await sincronizar(banco, ambiente, agregador, conexao).catch(erro =>
        registro.error({ ambiente, conexao: conexao.id, motivo: motivoDoErro(erro) }, 'o extrato do banco não veio'),
      )
  },
})
